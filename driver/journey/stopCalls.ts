import { settled } from '@/core/api/settled';
import { tell } from '@/core/api/tell';
import type { JourneyStop, KeltoJourney } from '@/domain/journeys';
import { codeOf } from '@/domain/tripPayment';

import type { CashOutcome } from './dropoffCash';
import {
  arriveKeltoStop,
  completeKeltoStop,
  journeyWhere,
  markKeltoPassengerNoShow,
} from './journeyInterface';
import { type OperationStop, readJourney, type SentJourney } from './readJourney';
import { nextPhysicalKeltoStop, type StopAction, stopTransitionIssue } from './stopRules';
import { unitPath } from './unitPath';

/**
 * The driver's actions at stops. If an answer is lost, the service's journey shows whether the
 * action was done.
 */

/**
 * Why the action isn't possible at this stop, or null if it is. `changed` is the message if the
 * service expects another stop.
 */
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

/**
 * Whether the passenger still has to be picked up, at a stop with one of the `fitting` statuses.
 */
export function isAwaited(
  journey: KeltoJourney | null,
  listed: Listed,
  fitting: readonly JourneyStop['status'][] = ['PENDING', 'ARRIVED'],
): boolean {
  const { passenger, stop } = find(journey, listed, 'PICKUP');
  return passenger?.status === 'ASSIGNED' && stop !== undefined && fitting.includes(stop.status);
}

/**
 * The request of a passenger aboard who may get off anywhere. Null if their drop-off can't be
 * recorded now.
 */
export function freeToLeave(journey: KeltoJourney | null, listed: Listed) {
  const { passenger, stop } = find(journey, listed, 'DROPOFF');
  const isFree = passenger?.request.quickTarget.flexibleDropoff === true;
  return passenger?.status === 'BOARDED' && isFree && stop ? passenger.request : null;
}

/**
 * For `settled`: returns the journey if the stop has one of the `done` statuses, so that the action
 * must have worked.
 */
const stopIs = (unitId: string, stopId: string, ...done: JourneyStop['status'][]) =>
  journeyWhere(unitId, ({ stops }) =>
    stops.some(({ id, status }) => id === stopId && done.includes(status)),
  );

export const arriveAtStop = (unitId: string, stopId: string) =>
  settled<unknown>(arriveKeltoStop(unitId, stopId), stopIs(unitId, stopId, 'ARRIVED', 'COMPLETED'));

/** Records that a passenger has got on or off. */
export const completeStop = (unitId: string, stopId: string, cash?: CashOutcome) =>
  settled<unknown>(completeKeltoStop(unitId, stopId, cash), stopIs(unitId, stopId, 'COMPLETED'));

/** Gives up a pickup where nobody gets on. */
export const releaseStop = (unitId: string, stopId: string, driverDidNotPickup: boolean) =>
  settled<unknown>(
    markKeltoPassengerNoShow(unitId, stopId, driverDidNotPickup),
    stopIs(unitId, stopId, 'NO_SHOW', 'CANCELLED'),
  );

/** Records that a passenger who may get off anywhere has done so, now or some time ago. */
export const dropFlexible = (
  unitId: string,
  stopId: string,
  cash: CashOutcome | undefined,
  isLate: boolean,
) =>
  settled(
    tell(
      unitPath(unitId, 'kelto-stops', stopId, 'flexible-dropoff'),
      { ...cash, regularize: true, lateDropoff: isLate },
      { once: true },
    ),
    stopIs(unitId, stopId, 'COMPLETED'),
  );
