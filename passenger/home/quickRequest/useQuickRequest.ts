import { useRouter } from 'expo-router';

import type { Coordinates } from '@/domain/coordinates';
import {
  type QuickArrivalMode,
  quickParams,
  type QuickSelection,
  quickSelection,
} from '@/passenger/ride/quickParams';

import type { Home } from '../useHome';
import { quickPath, quickRequestRegion } from './quickPath';
import { quickState } from './quickState';

const DOUBLE_TAP_MS = 900;
const NOT_NOW = 'Selecciona una unidad con puestos libres y confirma tu ubicación actual.';
const CHANGED = 'El vehículo cambió o ya no está disponible. Regresa a la lista.';

// When a request was last opened. Both maps share this, since a second tap may hit the same card on
// the other one.
let lastRequestAt = 0;

/**
 * Requests a seat in the chosen vehicle. From here, the planner continues with everything filled
 * in.
 */
export function useQuickRequest(home: Home) {
  const router = useRouter();
  const { selectedUnit, choices, demo, location, position } = home;

  function open(
    selection: QuickSelection,
    comfort: string | undefined,
    mode: QuickArrivalMode,
    destination?: Coordinates,
  ) {
    const now = Date.now();
    if (Math.abs(now - lastRequestAt) < DOUBLE_TAP_MS) return;
    lastRequestAt = now;
    const params = quickParams({
      selection,
      comfort,
      demoRunId: demo?.session.runId,
      mode,
      origin: position,
      originLabel: location.label,
      destination,
    });
    home.choose({ isMapExpanded: false, quick: undefined, foundSeats: undefined });
    router.push({ pathname: '/passenger/quick-request', params });
  }

  function begin(customizes: boolean) {
    if (!selectedUnit || !home.canRequest) {
      home.setError(NOT_NOW);
      return;
    }
    const path = quickPath(selectedUnit);
    const selection = quickSelection(selectedUnit, choices.foundSeats);
    if (customizes || path.length < 2) {
      home.choose({ isMapExpanded: true, quick: selection, foundSeats: undefined });
      home.camera.show(quickRequestRegion(position, path));
      return;
    }
    open(selection, selectedUnit.comfort, 'CORRIDOR', path.at(-1));
  }

  return {
    request: () => begin(false),
    customize: () => begin(true),

    /**
     * Continues once the passenger has said where to get off. Without a place of their own, the
     * planner lets them search for an address.
     */
    finish(mode: QuickArrivalMode, ownPlace?: Coordinates) {
      const { quick } = choices;
      const asked = quick && quickState(home, quick);
      if (!quick || !asked?.unit || !asked.isValid || home.ride || !home.isRideKnown) {
        home.setError(CHANGED);
        return;
      }
      const comfort = asked.unit.comfort || home.selectedArrival?.comfort;
      open(quick, comfort, mode, mode === 'CORRIDOR' ? asked.path.at(-1) : ownPlace);
    },
  };
}
