import { canAct, isInControl } from './figures';
import type { WebState } from './state';

/** What the driver is asked to see to before a deed. The words go by themselves once it is so. */
export const PLEAS = {
  connect: 'Abre el mapa de nuevo y comprueba tu conexión.',
  stop: 'Detén el vehículo para ver los detalles del pasajero.',
};

export const isPleaMet = (state: WebState) =>
  (state.message === PLEAS.connect && isInControl(state)) ||
  (state.message === PLEAS.stop && canAct(state));
