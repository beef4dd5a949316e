import type { Coordinates } from '@/domain/coordinates';
import type { HomeUnit } from '@/passenger/maps/fleet';

/** The vehicle that a seat is asked from. It counts only in the journey and direction of that moment. */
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

/** The vehicle that an alert has found, and the seats that it was waiting for. */
export interface FoundSeats {
  unitId: string;
  seats: number;
}

const MOST_SEATS = 4;

/** As many as the alert was waiting for, when this is the vehicle it found; else one. */
function quickSeats(unit: HomeUnit, found?: FoundSeats): number {
  const wanted = found?.unitId === unit.id ? found.seats : 1;
  const free = Number(unit.seatsAvailable) || 1;
  return Math.max(1, Math.trunc(Math.min(MOST_SEATS, free, wanted)));
}

/** "CORRIDOR": gets off where the vehicle passes. "DIRECT": at a place of their own, with a detour. */
export type QuickArrivalMode = 'CORRIDOR' | 'DIRECT';

export interface QuickRequest {
  selection: QuickSelection;
  comfort?: string;
  demoRunId?: string;
  mode: QuickArrivalMode;
  origin: Coordinates;
  originLabel: string;
  /** Without one the planner lets the passenger look for an address. */
  destination?: Coordinates;
}

/** What the planner is told, as the texts that a route carries. */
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
