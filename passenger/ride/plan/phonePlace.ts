import { getRideLocationResult } from '@/passenger/maps/deviceLocation';

import { safeCoordinate, shortAddress } from '../places';
import { isPickupFromMap } from './quoteFigures';
import type { PlanState } from './state';

/**
 * The phone's current position, as the new pickup. Null if the pickup was chosen on the map, since
 * that one stays.
 */
export async function whereThePhoneIs(state: PlanState): Promise<Partial<PlanState> | null> {
  if (isPickupFromMap(state)) return null;
  const found = await getRideLocationResult();
  if (found.status !== 'ready') {
    throw new Error(
      state.isDirect
        ? 'No pudimos confirmar tu ubicación. Activa el GPS y vuelve a intentar.'
        : 'No pudimos confirmar tu ubicación exacta. Usa el botón del mapa para fijar el punto de recogida.',
    );
  }
  const { origin, originLabel } = state;
  return {
    origin: safeCoordinate(found.coords, origin),
    ...(found.label && { originLabel: shortAddress(found.label, originLabel) }),
  };
}
