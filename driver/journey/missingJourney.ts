import { isRefusal } from '@/core/api/ambiguousFailure';
import type { DriverUnit } from '@/domain/units';

import { endDay } from './endDay';
import { getActiveKeltoJourney, startKeltoJourney } from './journeyInterface';
import { getStoredWorkZone, loadWorkZones, type WorkZone } from './workZones';

/**
 * If the start of a workday is interrupted, the unit may be online without a journey. Its driver
 * would wait, but no passenger could find the unit. The screen that notices this repairs it.
 */

type Unit = Pick<DriverUnit, 'id' | 'capacity' | 'route'>;

const MOST_SEATS = 8;
const USUAL_SEATS = 4;

export const offeredSeats = ({ capacity }: Pick<Unit, 'capacity'>) =>
  Math.min(MOST_SEATS, Math.max(1, Number(capacity) || USUAL_SEATS));

/** Another of the driver's phones may be starting the workday right now, so wait this long. */
const PATIENCE_MS = 10_000;

/**
 * Keeps trying until the returned function is called. `then` runs after each attempt that succeeds.
 */
export function mendMissingJourney(unit: Unit, then: () => unknown): () => void {
  let isRunning = false;
  const timer = setInterval(() => {
    if (isRunning) return;
    isRunning = true;
    void openJourney(unit)
      .then(then, () => undefined)
      .finally(() => {
        isRunning = false;
      });
  }, PATIENCE_MS);
  return () => clearInterval(timer);
}

/** This can be repeated, since the service returns a journey that is already running. */
async function openJourney(unit: Unit): Promise<void> {
  // The screen last refreshed seconds ago. Another device may have finished its start since then.
  if (await getActiveKeltoJourney(unit.id)) return;
  const zone = await chosenDirection(unit);
  if (!zone) return void (await endDay(unit.id));
  try {
    // The journey begins without air conditioning, since nobody has said that it works today.
    await startKeltoJourney(unit.id, zone, offeredSeats(unit), false);
  } catch (failure) {
    if (!isRefusal(failure)) throw failure;
    await endDay(unit.id);
  }
}

async function chosenDirection({ route }: Unit): Promise<WorkZone | undefined> {
  const stored = await getStoredWorkZone().catch(() => null);
  if (!stored) return undefined;
  const zones = await loadWorkZones(undefined, true);
  return zones.find(
    ({ id, remote, enabled, authorizedRouteId }) =>
      id === stored.id && remote && enabled !== false && authorizedRouteId === route?.id,
  );
}
