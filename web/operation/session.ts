import { webUnitSessionKey } from '@/core/storage/keys';
import { plainStore } from '@/device/plain-store';

/**
 * The running day that this browser has started with a unit: only who holds its id acts for the unit.
 * All tabs see it; which of them acts is settled by their lock.
 */

export const savedSession = (owner: string, unitId: string): Promise<string | null> =>
  plainStore.getItem(webUnitSessionKey(owner, unitId)).catch(() => null);

/** Fails when the browser keeps nothing: then no day may begin. */
export const saveSession = (owner: string, unitId: string, id: string) =>
  plainStore.setItem(webUnitSessionKey(owner, unitId), id);

export const forgetSession = (owner: string, unitId: string): Promise<void> =>
  plainStore.deleteItem(webUnitSessionKey(owner, unitId)).catch(() => undefined);

export async function tryStorage(owner: string, unitId: string): Promise<void> {
  const probe = `${webUnitSessionKey(owner, unitId)}:probe`;
  await plainStore.setItem(probe, '1');
  await plainStore.deleteItem(probe);
}
