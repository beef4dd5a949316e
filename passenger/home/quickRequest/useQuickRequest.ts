import { useRouter } from 'expo-router';
import { useRef } from 'react';

import type { Home } from '../useHome';
import { quickParams, quickSeats, quickSelection } from './quickParams';
import { quickPath } from './quickPath';

const DOUBLE_TAP_MS = 900;

/** Asks a seat from the chosen vehicle: from here the planner goes on with everything filled in. */
export function useQuickRequest(home: Home) {
  const router = useRouter();
  const lastRequestAt = useRef(0);
  const { selectedUnit: unit, canRequest, demo, location, position } = home;

  return {
    request() {
      const destination = quickPath(unit).at(-1);
      if (!unit || !canRequest || !destination) {
        home.setError('Selecciona una unidad con puestos libres y confirma tu ubicación actual.');
        return;
      }
      const now = Date.now();
      if (Math.abs(now - lastRequestAt.current) < DOUBLE_TAP_MS) return;
      lastRequestAt.current = now;
      const params = quickParams({
        selection: quickSelection(unit, unit.demoCanReceive === true),
        seats: quickSeats(unit),
        comfort: unit.comfort,
        demoRunId: demo?.session.runId,
        mode: 'CORRIDOR',
        origin: position,
        originLabel: location.label,
        destination,
      });
      home.choose({ quick: undefined, isMapExpanded: false });
      router.push({ pathname: '/passenger/quick-request', params });
    },
  };
}
