import { act } from '@testing-library/react-native';
import type { ReactNode } from 'react';

import type { UnitOperation } from '@/domain/journeys';
import { createWebOperation } from '@/web/operation/operation';
import { OperationContext } from '@/web/operation/view/context';

import { openScreen } from './openScreen';

const now = Date.now();

/** A driver at work in their browser, with the unit standing still. */
export const AT_WORK = {
  focused: true,
  mapReady: true,
  claim: 'held' as const,
  nowMs: now,
  loadedAt: now,
  publishedAt: now,
  fix: { lat: 9.75, lng: -63.17, accuracy: 8, speed: 0, capturedAt: new Date(now).toISOString() },
  sessionId: 'jornada',
  operation: { session: { id: 'jornada' }, unit: { status: 'ACTIVE' } } as UnitOperation,
};

/** Opens a part of the browser's operation page. Returns a function that changes its state. */
export async function openWebOperation(part: ReactNode) {
  const operation = createWebOperation({ owner: 'cuenta-mixta', hasPhoto: true });
  const Page = () => <OperationContext value={operation}>{part}</OperationContext>;
  await openScreen('operation', Page, { as: 'mixta@example.com' });
  return (change: Partial<ReturnType<typeof operation.store.getState>>) =>
    act(async () => operation.store.setState(change));
}
