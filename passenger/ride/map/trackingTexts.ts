import type { ShownUnit } from '@/passenger/trayectos/tracking/shownUnits';

import type { AssignedLiveUnit } from './liveUnits';

/** What the texts on the live map depend on. */
interface TrackedRide {
  assigned?: AssignedLiveUnit | null;
  /** The vehicle that has accepted the ride or, before that, the one it was requested from. */
  priorityId?: string;
  priority?: ShownUnit;
  /** Whether that vehicle still has to turn before it can pick up the passenger. */
  isOtherWay: boolean;
  isFresh: boolean;
}

interface Search {
  isFailing: boolean;
  isAnswered: boolean;
  count: number;
}

export function positionsText(ride: TrackedRide, { isFailing, isAnswered, count }: Search): string {
  if (ride.assigned) {
    if (!ride.priority) return 'Esperando ubicación privada';
    return ride.isFresh ? 'Ubicación reciente' : 'Última ubicación conocida · sin actualización';
  }
  if (isFailing) return 'Sin actualización de posiciones';
  if (ride.isOtherWay) return 'Tu conductor va ahora en el otro sentido';
  if (!isAnswered) return 'Buscando vehículos…';
  return `${count} ${count === 1 ? 'unidad' : 'unidades'} en mapa`;
}

interface Directed {
  directedId?: string;
  directedName?: string;
  directedCode?: string;
}

export function vehicleTitle({ assigned, priority }: TrackedRide, directed: Directed): string {
  if (assigned) return `Tu KELTO · ${assigned.driverName || assigned.code || 'Asignado'}`;
  if (!directed.directedId) return 'Buscando KELTO compatible';
  return (
    priority?.driverName ||
    directed.directedName ||
    priority?.code ||
    directed.directedCode ||
    'KELTO seleccionado'
  );
}

export function vehicleDetail(ride: TrackedRide, { directedId }: Directed): string {
  const standing = ride.assigned ? 'Conductor asignado' : 'Pendiente de aceptación';
  const only = !ride.assigned && directedId ? 'Solo esta unidad' : '';
  const known = ride.isFresh ? 'Ubicación reciente' : 'Última posición conocida';
  const place = ride.priority ? known : ride.priorityId ? 'Sin ubicación reciente' : '';
  return [standing, only, place].filter(Boolean).join(' · ');
}

export const selectedText = ({ driverName, code, seatsAvailable }: ShownUnit): string =>
  `En mapa: ${driverName || code || 'KELTO'} · ${seatsAvailable ?? '—'} libres`;
