import { serviceNow } from '@/core/api/serviceTime';

import { canAct, isInControl, isOperable } from './figures';
import { isSureFix } from './rules';
import type { WebState } from './state';

/**
 * What the driver has to do before an action is possible. The message disappears by itself once
 * that is done.
 */
export const INSTRUCTIONS = {
  connect: 'Abre el mapa de nuevo y comprueba tu conexión.',
  stop: 'Detén el vehículo para ver los detalles del pasajero.',
  position: 'Espera una ubicación más precisa.',
  recover: 'Recupera GPS, mapa y conexión antes de continuar.',
};

/** Ask the driver to stop only if the position is certain, since they may have parked already. */
export const instructionToStop = (
  { fix }: Pick<WebState, 'fix'>,
  stop: string = INSTRUCTIONS.stop,
) => (isSureFix(fix, serviceNow()) ? stop : INSTRUCTIONS.position);

export const isInstructionFollowed = (state: WebState) =>
  (state.message === INSTRUCTIONS.connect && isInControl(state)) ||
  (state.message === INSTRUCTIONS.position && isSureFix(state.fix, state.nowMs)) ||
  (state.message === INSTRUCTIONS.recover && isOperable(state)) ||
  (state.message === INSTRUCTIONS.stop && canAct(state));
