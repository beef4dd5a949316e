import { isRefusal } from '@/core/api/ambiguousFailure';
import type { DriverUnit } from '@/domain/units';

import { endDay } from './endDay';
import { getActiveKeltoJourney, startKeltoJourney } from './journeyInterface';
import { getStoredWorkZone, loadWorkZones, type WorkZone } from './workZones';

/**
 * A start that was cut off half-way leaves a unit on line without a journey: its driver waits, and no
 * passenger can reach them. The screen that finds such a unit mends it.
 */

type Unit = Pick<DriverUnit, 'id' | 'capacity' | 'route'>;

const MOST_SEATS = 8;
const USUAL_SEATS = 4;

export const offeredSeats = ({ capacity }: Pick<Unit, 'capacity'>) =>
  Math.min(MOST_SEATS, Math.max(1, Number(capacity) || USUAL_SEATS));

/** Another phone of the driver may be in the middle of a start. */
const PATIENCE_MS = 10_000;

/** Tries again and again until it is told to stop; `then` runs after each try that did something. */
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

/** The call may be repeated: a journey that runs already answers with itself. */
async function openJourney(unit: Unit): Promise<void> {
  // The screen's last look is seconds old: another device may have ended its start since.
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
