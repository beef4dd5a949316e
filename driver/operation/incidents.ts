import type { IconName } from '@/core/ui/Icon';
import type { IncidentType } from '@/domain/units';

/** The incidents that a driver can report, in the order in which they are offered. */
export const OPERATION_INCIDENT_TYPES = [
  { type: 'TRAFFIC', label: 'Tráfico fuerte', icon: 'car-outline' },
  { type: 'ROAD_CLOSED', label: 'Vía cerrada', icon: 'remove-circle-outline' },
  { type: 'ACCIDENT', label: 'Accidente', icon: 'warning-outline' },
  { type: 'BREAKDOWN', label: 'Unidad averiada', icon: 'build-outline' },
  { type: 'SECURITY', label: 'Problema de seguridad', icon: 'shield-outline' },
  { type: 'ROUTE_SUSPENDED', label: 'Trayecto suspendido', icon: 'pause-circle-outline' },
  { type: 'OTHER', label: 'Otro reporte', icon: 'chatbox-ellipses-outline' },
] as const satisfies { type: IncidentType; label: string; icon: IconName }[];

const URGENT: readonly IncidentType[] = ['ACCIDENT', 'SECURITY', 'ROAD_CLOSED'];

export interface IncidentReport {
  type: IncidentType;
  severity: 'HIGH' | 'MEDIUM';
  note?: string;
  lat?: number;
  lng?: number;
}

export function incidentReport(
  type: IncidentType,
  note: string,
  place: { lat: number; lng: number } | null,
): IncidentReport {
  return {
    type,
    severity: URGENT.includes(type) ? 'HIGH' : 'MEDIUM',
    ...(note.trim() && { note: note.trim() }),
    ...(place && { lat: place.lat, lng: place.lng }),
  };
}
