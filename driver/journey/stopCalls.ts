import { settled } from '@/core/api/settled';
import { tell } from '@/core/api/tell';
import type { JourneyStop, KeltoJourney } from '@/domain/journeys';
import { codeOf } from '@/domain/tripPayment';

import type { CashOutcome } from './dropoffCash';
import { arriveKeltoStop, journeyWhere, markKeltoPassengerNoShow } from './journeyInterface';
import { type OperationStop, readJourney, type SentJourney } from './readJourney';
import { nextPhysicalKeltoStop, type StopAction, stopTransitionIssue } from './stopRules';
import { unitPath } from './unitPath';

/**
 * What a driver does at stops. When an answer is lost, the service's journey tells whether the deed was done.
 */

/** Why this can't be done at the stop; null when the service waits for just that. */
export function stopIssue(
  journey: SentJourney | null,
  stopId: string,
  action: StopAction,
  changed: string,
): string | null {
  const stops = journey ? readJourney(journey).stops : [];
  const isArrivedPickup = ({ id, type, status }: OperationStop) =>
    id === stopId && type === 'PICKUP' && codeOf(status) === 'ARRIVED';
  const next = nextPhysicalKeltoStop(stops);
  const stop =
    (action === 'COMPLETE' && stops.find(isArrivedPickup)) || (next?.id === stopId ? next : null);
  return stop ? stopTransitionIssue(stop, action) : changed;
}

interface Listed {
  requestId: string;
  stopId: string;
}

const find = (journey: KeltoJourney | null, { requestId, stopId }: Listed, type: string) => ({
  passenger: journey?.passengers.find((each) => each.requestId === requestId),
  stop: journey?.stops.find(
    (each) => each.id === stopId && each.requestId === requestId && each.type === type,
  ),
});

/** Whether the passenger is still waited for, at a pickup with one of the `fitting` statuses. */
export function isAwaited(
  journey: KeltoJourney | null,
  listed: Listed,
  fitting: readonly JourneyStop['status'][] = ['PENDING', 'ARRIVED'],
): boolean {
  const { passenger, stop } = find(journey, listed, 'PICKUP');
  return passenger?.status === 'ASSIGNED' && stop !== undefined && fitting.includes(stop.status);
}

/** The request of somebody aboard who may get off anywhere; null when that can't be registered now. */
export function freeToLeave(journey: KeltoJourney | null, listed: Listed) {
  const { passenger, stop } = find(journey, listed, 'DROPOFF');
  const isFree = passenger?.request.quickTarget.flexibleDropoff === true;
  return passenger?.status === 'BOARDED' && isFree && stop ? passenger.request : null;
}

/** The answer may have been lost after the deed: then the journey tells where the stop is. */
const stopIs = (unitId: string, stopId: string, ...done: JourneyStop['status'][]) =>
  journeyWhere(unitId, ({ stops }) =>
    stops.some(({ id, status }) => id === stopId && done.includes(status)),
  );

export const arriveAtStop = (unitId: string, stopId: string) =>
  settled<unknown>(arriveKeltoStop(unitId, stopId), stopIs(unitId, stopId, 'ARRIVED', 'COMPLETED'));

/** A passenger got on or off; the call says how. */
export const completeStop = (unitId: string, stopId: string, call: () => Promise<unknown>) =>
  settled(call(), stopIs(unitId, stopId, 'COMPLETED'));

/** Gives up a pickup at which nobody gets on. */
export const releaseStop = (unitId: string, stopId: string, driverDidNotPickup: boolean) =>
  settled<unknown>(
    markKeltoPassengerNoShow(unitId, stopId, driverDidNotPickup),
    stopIs(unitId, stopId, 'NO_SHOW', 'CANCELLED'),
  );

/** Somebody who may get off anywhere did so, now or some time ago. */
export const dropFlexible = (
  unitId: string,
  stopId: string,
  cash: CashOutcome | undefined,
  isLate: boolean,
) =>
  completeStop(unitId, stopId, () =>
    tell(
      unitPath(unitId, 'kelto-stops', stopId, 'flexible-dropoff'),
      { ...cash, regularize: true, lateDropoff: isLate },
      { once: true },
    ),
  );
