import { serviceNow } from '@/core/api/serviceTime';
import { webUnitSessionKey, webUnitStartKey } from '@/core/storage/keys';
import { plainStore } from '@/device/plain-store';
import type { DriverUnit } from '@/domain/units';

/**
 * The id of the running workday that this browser has started with a unit. Only a browser that has
 * it may act for the unit. All tabs share it, and a lock decides which of them acts.
 */

/** How long a start can take to arrive. It is sent at most twice, with a time limit for each. */
const START_ARRIVES_MS = 30_000;

export const savedSession = (owner: string, unitId: string): Promise<string | null> =>
  plainStore.getItem(webUnitSessionKey(owner, unitId)).catch(() => null);

/**
 * Rejects if the browser can't store anything. `tryStorage` checks that before the workday starts.
 */
export async function saveSession(owner: string, unitId: string, id: string): Promise<void> {
  await plainStore.setItem(webUnitSessionKey(owner, unitId), id);
  await forgetStart(owner, unitId);
}

/** Forgets only this workday, since another tab may have started the next one meanwhile. */
export async function forgetSession(owner: string, unitId: string, id: string): Promise<void> {
  if ((await savedSession(owner, unitId)) !== id) return;
  await plainStore.deleteItem(webUnitSessionKey(owner, unitId)).catch(() => undefined);
}

export async function tryStorage(owner: string, unitId: string): Promise<void> {
  const probe = `${webUnitSessionKey(owner, unitId)}:probe`;
  await plainStore.setItem(probe, '1');
  await plainStore.deleteItem(probe);
}

/**
 * Remembers a start before it is sent, since the page may be closed by the time the answer arrives.
 */
export const rememberStart = (owner: string, unitId: string) =>
  plainStore.setItem(webUnitStartKey(owner, unitId), `${serviceNow()}`);

export const forgetStart = (owner: string, unitId: string): Promise<void> =>
  plainStore.deleteItem(webUnitStartKey(owner, unitId)).catch(() => undefined);

/** Finds the workday that this browser started without getting an answer. */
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
