import { keepLast } from '@/core/tools/keepLast';
import { distanceMeters } from '@/domain/geometry';
import type { UnitOperation } from '@/domain/journeys';
import type { StopChangeProposal } from '@/domain/rides';
import { concernsDriver } from '@/domain/stopChangeTexts';
import { activeStopNotice, stopNoticeOrder } from '@/domain/stopNotices';
import { codeOf, isManualKeltoPayment } from '@/domain/tripPayment';

import { motionBreakdown } from './motionTexts';
import { activePassenger, seatPassengers, withRiders } from './passengers';
import type { OperationJourney, OperationPassenger, OperationStop } from './readJourney';
import { isTerminalStop, physicalKeltoStops, pickupWaitRemainingSeconds } from './stopRules';
import type { WorkZone } from './workZones';

/**
 * What the screens derive from a running journey. Lists stay the same objects until the journey
 * changes, except for `stopChangePassengers`, which also depends on the time.
 */

export interface Running {
  /** Null until the first refresh has succeeded. */
  operation: UnitOperation | null;
  journey: OperationJourney | null;
  /** The request whose passenger the driver has opened. */
  selectedPassengerId: string | null;
  /**
   * Ids of requests to get off that have already opened by themselves, or that the driver has
   * dismissed.
   */
  openedNotices: readonly string[];
  /** The service's time. */
  nowMs: number;
}

type Of<Keys extends keyof Running> = Pick<Running, Keys>;

const NOBODY: readonly OperationPassenger[] = [];
const NO_STOPS: readonly OperationStop[] = [];

export function seatFigures({ journey, operation }: Of<'journey' | 'operation'>) {
  const capacity = journey?.seatCapacity || operation?.unit.capacity || 0;
  const {
    occupiedSeats = 0,
    reservedSeats = 0,
    manualFull = false,
    availableSeats: seatsAvailable = capacity,
    physicalSeatsFree = capacity,
  } = journey ?? {};
  return {
    capacity,
    occupiedSeats,
    reservedSeats,
    takenSeats: Math.max(0, occupiedSeats + reservedSeats),
    manualFull,
    seatsAvailable,
    /** The number that the driver sees. It is 0 while the unit is marked as full. */
    freeSeats: manualFull ? 0 : Math.max(0, seatsAvailable),
    physicalSeatsFree,
  };
}

const active = keepLast((journey: OperationJourney | null) =>
  (journey?.passengers ?? NOBODY).filter(activePassenger),
);
export const activePassengers = ({ journey }: Of<'journey'>) => active(journey);

/** The passenger whose sheet the driver has opened. */
export const selectedPassenger = (state: Of<'journey' | 'selectedPassengerId'>) =>
  active(state.journey).find(
    ({ requestId }) => requestId && requestId === state.selectedPassengerId,
  ) ?? null;

const boarded = keepLast((journey: OperationJourney | null) =>
  active(journey).filter(({ status }) => status === 'BOARDED'),
);
export const boardedPassengers = ({ journey }: Of<'journey'>) => boarded(journey);

const seats = keepLast((journey: OperationJourney | null, capacity: number) =>
  seatPassengers(active(journey), capacity),
);
export const seatSlots = (state: Of<'journey' | 'operation'>) =>
  seats(state.journey, seatFigures(state).capacity);

const openStops = keepLast((journey: OperationJourney | null) =>
  physicalKeltoStops(journey?.stops ?? NO_STOPS),
);
export const physicalStops = ({ journey }: Of<'journey'>) => openStops(journey);

const HERE_METERS = 150;

/**
 * The pickups where the vehicle is waiting now. Their passengers may come in any order. This leaves
 * out pickups far behind, which stay open if the service refused to confirm that the passenger had
 * got on.
 */
const here = keepLast((journey: OperationJourney | null) =>
  (journey?.stops ?? NO_STOPS).filter(
    (stop) =>
      stop.type === 'PICKUP' &&
      codeOf(stop.status) === 'ARRIVED' &&
      journey?.nextStop &&
      distanceMeters(stop, journey.nextStop) <= HERE_METERS,
  ),
);
export const pickupsHere = ({ journey }: Of<'journey'>) => here(journey);

/**
 * Where the driver is led if they have driven on from the next stop without saying who got on. Null
 * otherwise. That stop stays the next one, since they still have to say it.
 */
const onward = keepLast((journey: OperationJourney | null) => {
  const { nextStop, navigationPlan: plan, stops = NO_STOPS } = journey ?? {};
  const isOpen = nextStop?.type === 'PICKUP' && codeOf(nextStop.status) === 'ARRIVED';
  if (!isOpen || !plan || plan.kind === 'WAIT') return null;
  const left = stops
    .filter(({ type, status }) => type === 'PICKUP' && codeOf(status) === 'ARRIVED')
    .map(({ requestId }) => requestId);
  return physicalKeltoStops(stops).find(({ requestId }) => !left.includes(requestId)) ?? null;
});
export const stopOnward = ({ journey }: Of<'journey'>) => onward(journey);

export const onwardTitle = ({ type, passengerName, riders }: OperationStop) =>
  type === 'PICKUP'
    ? `Después: recoge a ${withRiders(passengerName, riders)}`
    : `Después: deja a ${passengerName}`;

export const pickupWait = ({ journey, nowMs }: Of<'journey' | 'nowMs'>) =>
  journey?.nextStop ? pickupWaitRemainingSeconds(journey.nextStop, nowMs) : null;

/**
 * The passenger's name, if the stop alone doesn't show who gets on or off: several people wait there
 * or are aboard, or the driver has driven on. Otherwise empty.
 */
export function nameAmongOthers(state: Of<'journey'>, stop: OperationStop) {
  const { type, passengerName, riders } = stop;
  if (type === 'DROPOFF') return boardedPassengers(state).length > 1 ? passengerName : '';
  const isUnclear = riders > 1 || pickupsHere(state).length > 1 || stopOnward(state) !== null;
  return isUnclear ? withRiders(passengerName, riders) : '';
}

export const isOpenDropoffOf =
  (requestId: string) =>
  ({ type, requestId: own, status }: OperationStop) =>
    type === 'DROPOFF' && own === requestId && !isTerminalStop(status);

/** Passengers who want to get off, starting with the next one. */
const notices = keepLast((journey: OperationJourney | null) =>
  boarded(journey)
    .flatMap((passenger) => {
      const { requestId, stopRequest } = passenger;
      return requestId && activeStopNotice(stopRequest)
        ? [{ ...passenger, notice: stopRequest }]
        : [];
    })
    .sort((a, b) => stopNoticeOrder(a.notice, b.notice)),
);
export const stopNoticePassengers = ({ journey }: Of<'journey'>) => notices(journey);

/**
 * Whether the driver still has to say if a passenger who wants to get off has done so. If the
 * passenger is still aboard, the driver is asked again at the marked place.
 */
export const isLeaving = (state: Of<'journey'>, id: string) =>
  stopNoticePassengers(state).some(
    ({ requestId, notice }) => requestId === id && !notice.isAskedAgain,
  );

/** Passengers who want another drop-off, for as long as that concerns the driver. */
export const stopChangePassengers = (state: Of<'journey' | 'nowMs'>) =>
  boardedPassengers(state).filter(
    (each): each is OperationPassenger & { stopChange: StopChangeProposal } =>
      Boolean(each.requestId && each.stopChange && concernsDriver(each.stopChange, state.nowMs)),
  );

const isAsked = ({ notice }: { notice: { status: string } }) => notice.status === 'REQUESTED';

export const featuredNotice = (state: Of<'journey'>) => {
  const all = stopNoticePassengers(state);
  return all.find(isAsked) ?? all[0] ?? null;
};

/** The first passenger whose request to get off the driver hasn't seen yet. */
export const waitingNotice = (state: Of<'journey' | 'openedNotices'>) =>
  stopNoticePassengers(state).find(
    (each) => isAsked(each) && !state.openedNotices.includes(each.notice.id),
  ) ?? null;

const owing = keepLast((journey: OperationJourney | null) =>
  boarded(journey).filter(
    ({ paymentMethod, paymentStatus }) =>
      isManualKeltoPayment(paymentMethod) && ['DUE', 'PENDING'].includes(codeOf(paymentStatus)),
  ),
);
/** Passengers aboard whose cash hasn't been confirmed yet. */
export const paymentDuePassengers = ({ journey }: Of<'journey'>) => owing(journey);

/** The pickup to which the confirmation of a passenger's cash refers. */
export const paymentPickupStop = (
  { journey }: Of<'journey'>,
  { requestId, paymentPickupStop: stop }: OperationPassenger,
) =>
  stop ??
  journey?.stops.find(
    (each) => each.type === 'PICKUP' && requestId && each.requestId === requestId,
  ) ??
  null;

/**
 * Whether somebody is aboard or still has to be picked up. The unit can't change its direction
 * then.
 */
const commitments = keepLast(
  (journey: OperationJourney | null) =>
    active(journey).length > 0 ||
    (journey?.stops ?? NO_STOPS).some(({ status }) => ['PENDING', 'ARRIVED'].includes(status)),
);
export const hasCommitments = ({ journey }: Of<'journey'>) => commitments(journey);

/** The other directions in which the journey could continue. */
export const directionChangesOf = ({
  zones,
  journey,
  operation,
}: Of<'journey' | 'operation'> & { zones: readonly WorkZone[] }) =>
  zones.filter(
    (zone) =>
      zone.remote &&
      Boolean(zone.authorizedDirection && journey?.corridorId) &&
      zone.authorizedRouteId === operation?.unit.route?.id &&
      zone.corridorId === journey?.corridorId &&
      zone.id !== journey?.workZone?.id,
  );

/** The laps and the distance of the workday so far, as its summary will show them. */
export function motionFigures({ operation }: Of<'operation'>) {
  const motion = operation?.keltoMotion;
  const isMeasured = Boolean(motion?.trustedSamples);
  return {
    laps: isMeasured ? String(Math.max(0, motion?.completedLaps ?? 0)) : '—',
    km: isMeasured ? ((motion?.totalMeters ?? 0) / 1000).toFixed(1) : '—',
    breakdown: motionBreakdown(motion),
  };
}

export const routeFigures = ({ journey }: Of<'journey'>) => ({
  km: journey?.routeDistanceMeters == null ? null : (journey.routeDistanceMeters / 1000).toFixed(1),
  minutes:
    journey?.routeDurationSeconds == null
      ? null
      : Math.max(1, Math.ceil(journey.routeDurationSeconds / 60)),
});
