import { ApiError } from '@/core/api/errors';
import { endLeftoverTracking, endTrackingOf } from '@/core/location/driverTracking';
import { onAccountLeft } from '@/core/session/session';
import { ACTIVE_UNIT_KEY } from '@/core/storage/keys';
import { getStoredItem, setStoredItem } from '@/core/storage/secureItems';
import { codeOf } from '@/domain/tripPayment';

import { readDriver } from './unitStatus';

const FRESH_MS = 4000;

interface Answer {
  id: string | null;
  at: number;
}

let last: Answer | null = null;
let running: Promise<string | null> | null = null;
let account = 0;

/**
 * Forgets the unit, since another account has other units. An answer that is still on its way
 * belongs to the former account.
 */
onAccountLeft(() => {
  account += 1;
  last = null;
  running = null;
});

/**
 * Call this after an event. If no unit was at work, the driver may have just gone online, and may
 * already have an offer.
 */
export function forgetMissingUnit(): void {
  if (last?.id === null) last = null;
}

/**
 * Finds out which unit the driver is running now. All code outside the operation screen shares one
 * request for this. It also updates the stored unit, since the background task sends that unit's
 * positions.
 */
export function resolveActiveUnitId(force = false): Promise<string | null> {
  if (!force && last && Math.abs(Date.now() - last.at) < FRESH_MS) return Promise.resolve(last.id);
  running ??= lookUp(account);
  return running;
}

async function lookUp(own: number): Promise<string | null> {
  const stored = (await getStoredItem(ACTIVE_UNIT_KEY).catch(() => null)) || null;
  const { active, followed, isKnown } = await askService(stored);
  if (own !== account) return null;
  if (followed !== stored) await keep(followed, stored).catch(() => undefined);
  else if (isKnown && !followed) await endLeftoverTracking().catch(() => undefined);
  running = null;
  last = { id: active, at: Date.now() };
  return active;
}

interface Units {
  active: string | null;
  /**
   * The unit whose position this phone sends. During a break, that continues while it has
   * passengers.
   */
  followed: string | null;
  /** False if the service didn't answer, and the unit is the one that the phone remembers. */
  isKnown: boolean;
}

async function askService(stored: string | null): Promise<Units> {
  try {
    const record = await readDriver();
    const units = Array.isArray(record?.units) ? record.units : [];
    const idOf = (unit?: { id: unknown }) => (unit?.id ? String(unit.id) : null);
    const active = idOf(units.find(({ status }) => codeOf(status) === 'ACTIVE'));
    const awaited = units.find((unit) => codeOf(unit.status) === 'PAUSED' && unit.hasPassengers);
    return { active, followed: active ?? idOf(awaited), isKnown: true };
  } catch (error) {
    const isNoDriver = error instanceof ApiError && (error.status === 403 || error.status === 404);
    // Without an answer, the driver continues with the unit that the phone remembers.
    const unit = isNoDriver ? null : stored;
    return { active: unit, followed: unit, isKnown: isNoDriver };
  }
}

/**
 * Stores the unit that this phone follows. Without one, the phone stops sending positions, because
 * the service refuses them only once the workday has ended, not during a break.
 */
const keep = (followed: string | null, before: string | null) =>
  followed ? setStoredItem(ACTIVE_UNIT_KEY, followed) : endTrackingOf(before ?? '');
