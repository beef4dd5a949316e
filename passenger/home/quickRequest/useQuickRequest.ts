import { useRouter } from 'expo-router';
import { useRef } from 'react';

import type { Coordinates } from '@/passenger/maps/coordinates';

import type { Home } from '../useHome';
import {
  type QuickArrivalMode,
  quickParams,
  type QuickSelection,
  quickSeats,
  quickSelection,
} from './quickParams';
import { quickPath, quickRequestRegion } from './quickPath';
import { quickState } from './quickState';

const DOUBLE_TAP_MS = 900;
const NOT_NOW = 'Selecciona una unidad con puestos libres y confirma tu ubicación actual.';
const CHANGED = 'El vehículo cambió o ya no está disponible. Regresa a la lista.';

/** Asks a seat from the chosen vehicle: from here the planner goes on with everything filled in. */
export function useQuickRequest(home: Home) {
  const router = useRouter();
  const lastRequestAt = useRef(0);
  const { selectedUnit: unit, canRequest, choices, demo, location, position } = home;

  function open(
    selection: QuickSelection,
    mode: QuickArrivalMode,
    seats: number,
    destination?: Coordinates,
  ) {
    const params = quickParams({
      selection,
      seats,
      comfort: home.units.find(({ id }) => id === selection.unitId)?.comfort,
      demoRunId: demo?.session.runId,
      mode,
      origin: position,
      originLabel: location.label,
      destination,
    });
    home.closeMap();
    home.choose({ foundSeats: undefined });
    router.push({ pathname: '/passenger/quick-request', params });
  }

  function customize() {
    if (!unit || !canRequest) {
      home.setError(NOT_NOW);
      return;
    }
    home.choose({
      isMapExpanded: true,
      quick: quickSelection(unit, unit.demoCanReceive === true),
    });
    home.camera.show(quickRequestRegion(position, quickPath(unit)));
  }

  return {
    customize,

    request() {
      const destination = quickPath(unit).at(-1);
      if (!unit || !canRequest || !destination) {
        customize();
        return;
      }
      const now = Date.now();
      if (Math.abs(now - lastRequestAt.current) < DOUBLE_TAP_MS) return;
      lastRequestAt.current = now;
      const selection = quickSelection(unit, unit.demoCanReceive === true);
      open(selection, 'CORRIDOR', quickSeats(unit, choices.foundSeats), destination);
    },

    /** From the view in which the passenger says where to get off. */
    finish(mode: QuickArrivalMode, searchesAddress = false) {
      const { quick } = choices;
      const asked = quick && quickState(home, quick);
      if (!quick || !asked?.unit || !asked.isValid || home.ride || !home.isRideKnown) {
        home.setError(CHANGED);
        return;
      }
      const seats = quickSeats(asked.unit, choices.foundSeats);
      const { latitude, longitude } = home.camera.shown.current;
      const chosen = mode === 'CORRIDOR' ? asked.path.at(-1) : { latitude, longitude };
      open(quick, mode, seats, searchesAddress ? undefined : chosen);
    },
  };
}
