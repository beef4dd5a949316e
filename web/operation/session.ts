import { serviceNow } from '@/core/api/serviceTime';
import { webUnitSessionKey, webUnitStartKey } from '@/core/storage/keys';
import { plainStore } from '@/device/plain-store';
import type { DriverUnit } from '@/domain/units';

/**
 * The running day that this browser has started with a unit: only who holds its id acts for the unit.
 * All tabs see it; which of them acts is settled by their lock.
 */

/** How long a start can be on its way: it is sent twice at most, and each time waited for. */
const START_ARRIVES_MS = 30_000;

export const savedSession = (owner: string, unitId: string): Promise<string | null> =>
  plainStore.getItem(webUnitSessionKey(owner, unitId)).catch(() => null);

/** Fails when the browser keeps nothing: then no day may begin. */
export async function saveSession(owner: string, unitId: string, id: string): Promise<void> {
  await plainStore.setItem(webUnitSessionKey(owner, unitId), id);
  await forgetStart(owner, unitId);
}

/** Forgets this day only: another tab may have begun the next one meanwhile. */
export async function forgetSession(owner: string, unitId: string, id: string): Promise<void> {
  if ((await savedSession(owner, unitId)) !== id) return;
  await plainStore.deleteItem(webUnitSessionKey(owner, unitId)).catch(() => undefined);
}

export async function tryStorage(owner: string, unitId: string): Promise<void> {
  const probe = `${webUnitSessionKey(owner, unitId)}:probe`;
  await plainStore.setItem(probe, '1');
  await plainStore.deleteItem(probe);
}

/** Notes a start before it is sent: the page may be gone when the answer comes. */
export const rememberStart = (owner: string, unitId: string) =>
  plainStore.setItem(webUnitStartKey(owner, unitId), `${serviceNow()}`);

export const forgetStart = (owner: string, unitId: string): Promise<void> =>
  plainStore.deleteItem(webUnitStartKey(owner, unitId)).catch(() => undefined);

/** The day that began when this browser had sent a start and heard no answer. */
export async function findStarted(
  owner: string,
  { id, activeSession }: DriverUnit,
): Promise<string | null> {
  const sentAt = await plainStore.getItem(webUnitStartKey(owner, id)).catch(() => null);
  if (!sentAt || !activeSession) return null;
  const passed = Date.parse(activeSession.startedAt) - Number(sentAt);
  if (!(Math.abs(passed) <= START_ARRIVES_MS)) return null;
  await saveSession(owner, id, activeSession.id).catch(() => undefined);
  return activeSession.id;
}
