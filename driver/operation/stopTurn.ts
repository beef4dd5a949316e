import type { JourneyStop } from '@/domain/journeys';
import { codeOf } from '@/domain/tripPayment';
import {
  nextPhysicalKeltoStop,
  type StopAction,
  stopTransitionIssue,
} from '@/driver/dispatch/stopRules';
import {
  arriveKeltoStop,
  getActiveKeltoJourney,
  markKeltoPassengerNoShow,
} from '@/driver/journey/journeyInterface';
import { type OperationStop, readJourney } from '@/driver/journey/readJourney';

import { orSettled, type Work } from './work';

interface Action {
  /** A no ends it quietly. */
  agrees?: () => Promise<boolean>;
  offline: string;
  /** Checks, and tells the service. Yields the words for the driver, or null after a change of mind. */
  act: () => Promise<string | null>;
  failure: string;
  feel?: () => void;
  feelFailure?: () => void;
}

export type StopTurn = ReturnType<typeof createStopTurn>;

/**
 * What all actions at stops have in common: one at a time, each checked against the service's journey
 * before anything is told, and an answer that was lost settled by reading it again.
 */
export function createStopTurn(work: Work) {
  const { unitId, get, say } = work;
  /** Set before the first question, so that two actions never overlap. */
  let isActing = false;

  async function run({
    agrees,
    offline,
    act,
    failure,
    feel,
    feelFailure,
  }: Action): Promise<boolean> {
    if (!unitId || get().busy || isActing) return false;
    isActing = true;
    try {
      if (agrees && !(await agrees())) return false;
      return await work.busyWhile(async () => {
        try {
          if (!get().online) throw new Error(offline);
          const words = await act();
          if (words === null) return false;
          feel?.();
          say(words);
          await work.look();
          return true;
        } catch (error) {
          work.complain(error, failure);
          feelFailure?.();
          return false;
        }
      });
    } finally {
      isActing = false;
    }
  }

  /** The stop as the driver sees it is still the one that the service waits for. */
  async function verifyStopTransition(stopId: string, action: StopAction) {
    if (!unitId) throw new Error('No hay unidad activa para confirmar esta parada.');
    const sent = await getActiveKeltoJourney(unitId);
    const stops = sent ? readJourney(sent).stops : [];
    const isArrivedPickup = ({ id, type, status }: OperationStop) =>
      id === stopId && type === 'PICKUP' && codeOf(status) === 'ARRIVED';
    const next = nextPhysicalKeltoStop(stops);
    const stop =
      (action === 'COMPLETE' && stops.find(isArrivedPickup)) || (next?.id === stopId ? next : null);
    if (!sent || !stop) {
      throw new Error('El itinerario cambió. Actualiza la ruta antes de confirmar.');
    }
    const issue = stopTransitionIssue(stop, action);
    if (issue) throw new Error(issue);
    return sent;
  }

  const statusIn = ({ stops }: { stops: readonly JourneyStop[] }, stopId: string) =>
    stops.find(({ id }) => id === stopId)?.status;

  const arrive = (stopId: string) =>
    orSettled(
      unitId,
      () => arriveKeltoStop(unitId, stopId),
      (journey) => ['ARRIVED', 'COMPLETED'].includes(statusIn(journey, stopId) ?? ''),
    );

  const complete = (stopId: string, call: () => Promise<unknown>) =>
    orSettled(unitId, call, (journey) => statusIn(journey, stopId) === 'COMPLETED');

  const release = (stopId: string, driverDidNotPickup: boolean) =>
    orSettled(
      unitId,
      () => markKeltoPassengerNoShow(unitId, stopId, driverDidNotPickup),
      (journey) => ['NO_SHOW', 'CANCELLED'].includes(statusIn(journey, stopId) ?? ''),
    );

  return {
    run,
    isTaken: () => isActing || get().busy,
    verifyStopTransition,
    arrive,
    complete,
    release,
  };
}
