import { act, waitFor } from 'expo-router/testing-library';

import { lastSeen, silenceOf } from '@/backend/units/lastSeen';
import { appStateControls } from '@/device/app-state/index.simulated';
import { goToWork, UNIT_ID } from '@/testing/driverAtWork';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { WebRealtime } from './WebRealtime';

const service = serviceInTests();

test('a driver counts as silent while another app covers the page', async () => {
  await goToWork();
  const { world, clock } = service;
  const unit = () => world.units.get(UNIT_ID)!;
  await openScreen('operation', () => null, { Frame: WebRealtime });
  const isHeard = () => waitFor(() => expect(silenceOf(world, unit())).toBe(0));
  await clock.advance(60_000);
  await isHeard();
  act(() => appStateControls.set('background'));
  await waitFor(() => expect(silenceOf(world, unit())).toBeGreaterThan(0));
  await clock.advance(2 * 60_000);
  expect(lastSeen(world, unit())?.signal).toBe('STALE');
  act(() => appStateControls.set('active'));
  await isHeard();
});
