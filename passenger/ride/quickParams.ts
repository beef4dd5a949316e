import type { Coordinates } from '@/domain/coordinates';
import type { HomeUnit } from '@/passenger/maps/fleet';

/**
 * The vehicle in which the passenger requests a seat. This only holds for its current journey and
 * direction.
 */
export interface QuickSelection {
  unitId: string;
  journeyId: string;
  targetZoneId: string;
  name: string;
  code: string;
  routeId: string;
  demo: boolean;
  seats: number;
}

export const quickSelection = (unit: HomeUnit, found?: FoundSeats): QuickSelection => ({
  unitId: unit.id,
  journeyId: unit.journeyId,
  targetZoneId: unit.targetZoneId,
  name: unit.driverName || 'Conductor KELTO',
  code: unit.code || unit.id.slice(-4),
  routeId: unit.routeId || '',
  // Only simulated vehicles have this field.
  demo: unit.demoCanReceive === true,
  seats: quickSeats(unit, found),
});

/** The vehicle that an alert has found, and how many seats the alert was for. */
export interface FoundSeats {
  unitId: string;
  seats: number;
}

const MOST_SEATS = 4;

/**
 * The number of seats that the alert was for if it found this vehicle, otherwise one. It is limited
 * by the free seats.
 */
function quickSeats(unit: HomeUnit, found?: FoundSeats): number {
  const wanted = found?.unitId === unit.id ? found.seats : 1;
  const free = Number(unit.seatsAvailable) || 1;
  return Math.max(1, Math.trunc(Math.min(MOST_SEATS, free, wanted)));
}

/**
 * "CORRIDOR": the passenger gets off on the trayecto. "DIRECT": the vehicle makes a detour to their
 * destination.
 */
export type QuickArrivalMode = 'CORRIDOR' | 'DIRECT';

export interface QuickRequest {
  selection: QuickSelection;
  comfort?: string;
  demoRunId?: string;
  mode: QuickArrivalMode;
  origin: Coordinates;
  originLabel: string;
  /** Without one, the planner lets the passenger search for an address. */
  destination?: Coordinates;
}

/** The parameters for the planner, as texts for its address. */
export function quickParams(request: QuickRequest, now = Date.now()) {
  const { selection, comfort, demoRunId, mode, origin, destination } = request;
  const isOnCorridor = mode === 'CORRIDOR';
  const ownPlace = destination ? 'Destino elegido en el mapa' : '';
  return {
    planner: '1',
    q: '',
    quickSeats: String(selection.seats),
    quickComfort: comfort ?? '',
    demoRunId: (selection.demo && demoRunId) || '',
    demoUnitId: '',
    demoFlexible: '',
    quickUnitId: selection.unitId,
    quickJourneyId: selection.journeyId,
    quickTargetZoneId: selection.targetZoneId,
    quickDriverName: selection.name,
    quickUnitCode: selection.code,
    quickFlexible: isOnCorridor ? '1' : '',
    quickArrivalMode: mode,
    quickNonce: String(now),
    originMapLat: String(origin.latitude),
    originMapLng: String(origin.longitude),
    originMapLabel: request.originLabel,
    destinationMapLat: destination ? String(destination.latitude) : '',
    destinationMapLng: destination ? String(destination.longitude) : '',
    destinationMapLabel: isOnCorridor ? 'Parada a indicar al conductor' : ownPlace,
  };
}
