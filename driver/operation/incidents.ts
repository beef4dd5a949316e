import type { IconName } from '@/core/ui/Icon';
import { INCIDENT_TYPES, type IncidentType } from '@/domain/units';

const LOOKS: Record<IncidentType, { label: string; icon: IconName }> = {
  TRAFFIC: { label: 'Tráfico fuerte', icon: 'car-outline' },
  ROAD_CLOSED: { label: 'Vía cerrada', icon: 'remove-circle-outline' },
  ACCIDENT: { label: 'Accidente', icon: 'warning-outline' },
  BREAKDOWN: { label: 'Unidad averiada', icon: 'build-outline' },
  SECURITY: { label: 'Problema de seguridad', icon: 'shield-outline' },
  ROUTE_SUSPENDED: { label: 'Trayecto suspendido', icon: 'pause-circle-outline' },
  OTHER: { label: 'Otro reporte', icon: 'chatbox-ellipses-outline' },
};
/** The incidents that a driver can report, in the order in which they are offered. */
export const OPERATION_INCIDENT_TYPES = INCIDENT_TYPES.map((type) => ({ type, ...LOOKS[type] }));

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
