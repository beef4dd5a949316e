import { api } from '@/core/api/client';
import { serviceNow } from '@/core/api/serviceTime';
import { OFFLINE_QUEUE_KEY } from '@/core/storage/keys';
import { plainStore } from '@/device/plain-store';

/**
 * What a driver did without coverage, oldest first, until the service has accepted it. The
 * background task writes here too, sometimes from its own script context. So nothing is kept in
 * memory, and the list is read again right before each change.
 */

export type OfflineKind = 'LOCATION' | 'PAUSE' | 'RESUME' | 'INCIDENT';

export interface OfflineQueueItem {
  id: string;
  kind: OfflineKind;
  unitId: string;
  payload: object;
  /** ISO 8601, in the service's time, so that items that arrive late don't undo later changes. */
  createdAt: string;
}

interface SyncAnswer {
  results?: { id: string; ok: boolean }[];
  processed: number;
  failed: number;
}

export interface OfflineSyncResult extends SyncAnswer {
  /** How many items are still waiting. */
  remaining: number;
}

const CAPACITY = 200;
/** A call that takes longer is repeated later. The service knows which items it already has. */
const ANSWER_MS = 20_000;
const NOTHING_DONE = { processed: 0, failed: 0 };

export async function readOfflineQueue(): Promise<OfflineQueueItem[]> {
  const stored = await plainStore.getItem(OFFLINE_QUEUE_KEY);
  try {
    const items: unknown = JSON.parse(stored ?? '');
    return Array.isArray(items) ? items.slice(-CAPACITY) : [];
  } catch {
    return [];
  }
}

/** Returns how many items are waiting now. A position replaces the unit's previous one. */
export async function enqueueOffline(
  kind: OfflineKind,
  unitId: string,
  payload: object,
): Promise<number> {
  const now = serviceNow();
  const item: OfflineQueueItem = {
    id: `${now}-${Math.random().toString(36).slice(2, 10)}`,
    kind,
    unitId,
    payload,
    createdAt: new Date(now).toISOString(),
  };
  const isReplaced = (other: OfflineQueueItem) =>
    kind === 'LOCATION' && other.kind === 'LOCATION' && other.unitId === unitId;
  const items = await change((items) => [...items.filter((other) => !isReplaced(other)), item]);
  return items.length;
}

let flushing: Promise<OfflineSyncResult> | null = null;

/**
 * Sends everything that is waiting, and only once if several callers ask for it at the same time.
 * Items that the service refuses or doesn't mention stay in the queue.
 */
export function flushOfflineQueue(): Promise<OfflineSyncResult> {
  flushing ??= sendQueue().finally(() => {
    flushing = null;
  });
  return flushing;
}

async function sendQueue(): Promise<OfflineSyncResult> {
  const items = await readOfflineQueue();
  if (items.length === 0) return { ...NOTHING_DONE, remaining: 0 };

  const answer = await api<SyncAnswer | null>('/driver/offline-sync', {
    method: 'POST',
    body: JSON.stringify({ items }),
    timeout: ANSWER_MS,
  });
  const results = answer?.results ?? [];
  const taken = new Set(results.filter(({ ok }) => ok === true).map(({ id }) => id));
  const kept = await change((items) => items.filter(({ id }) => !taken.has(id)));
  return { ...NOTHING_DONE, ...answer, remaining: kept.length };
}

export async function clearOfflineQueue(): Promise<void> {
  await change(() => []);
}

let lastChange: Promise<unknown> = Promise.resolve();

/** Makes one change after the other, so that none writes back an outdated list. */
function change(
  revise: (items: OfflineQueueItem[]) => OfflineQueueItem[],
): Promise<OfflineQueueItem[]> {
  const changed = lastChange.then(async () => {
    const items = revise(await readOfflineQueue()).slice(-CAPACITY);
    await plainStore.setItem(OFFLINE_QUEUE_KEY, JSON.stringify(items));
    return items;
  });
  lastChange = changed.catch(() => undefined);
  return changed;
}
