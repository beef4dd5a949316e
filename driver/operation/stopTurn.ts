import { getActiveKeltoJourney } from '@/driver/journey/journeyInterface';
import { stopIssue } from '@/driver/journey/stopCalls';
import type { StopAction } from '@/driver/journey/stopRules';

import type { ActionTools } from './actionTools';

interface Action {
  /** Asks the driver first. If they say no, the action ends without a message. */
  agrees?: () => Promise<boolean>;
  offline: string;
  /**
   * Checks the stop and sends the action. Resolves to the message for the driver, or to null if
   * they have changed their mind.
   */
  act: () => Promise<string | null>;
  failure: string;
  feel?: () => void;
  feelFailure?: () => void;
}

export type StopTurn = ReturnType<typeof createStopTurn>;

/**
 * What all actions at stops have in common. Only one runs at a time. Each is checked against the
 * service's journey before it is sent. If its answer is lost, the journey is read again to find out
 * whether it was done.
 */
export function createStopTurn(tools: ActionTools) {
  const { unitId, get, set, say } = tools;

  const isTaken = () => get().isAtStop || get().busy;

  async function run({
    agrees,
    offline,
    act,
    failure,
    feel,
    feelFailure,
  }: Action): Promise<boolean> {
    if (!unitId || isTaken()) return false;
    set({ isAtStop: true });
    try {
      if (agrees && !(await agrees())) return false;
      return await tools.busyWhile(async () => {
        try {
          if (!get().online) throw new Error(offline);
          const words = await act();
          if (words === null) return false;
          feel?.();
          if (words) say(words);
          await tools.look();
          return true;
        } catch (error) {
          tools.complain(error, failure);
          feelFailure?.();
          return false;
        }
      });
    } finally {
      set({ isAtStop: false });
    }
  }

  /** Rejects unless the service still expects this action at this stop. */
  async function verifyStopTransition(stopId: string, action: StopAction) {
    if (!unitId) throw new Error('No hay unidad activa para confirmar esta parada.');
    const journey = await getActiveKeltoJourney(unitId);
    const changed = 'El itinerario cambió. Actualiza la ruta antes de confirmar.';
    const issue = stopIssue(journey, stopId, action, changed);
    if (issue || !journey) throw new Error(issue ?? changed);
    return journey;
  }

  return { run, isTaken, verifyStopTransition };
}
