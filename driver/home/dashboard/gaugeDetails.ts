import type { showKeltoAlert } from '@/core/ui/dialogs';
import { directionDemand, type DirectionDemand } from '@/driver/dispatch/trayectos/coverage';
import { type Trayecto, trayectoLabel } from '@/driver/dispatch/trayectos/trayectos';
import type { HomeData } from '@/driver/home/work/useHomeData';
import type { WorkZone } from '@/driver/journey/workZones';

import { coverageReading, demandReading, seatsOf, seatsReading } from './figures';

/** The messages that explain a gauge when it is tapped. */

type Details = Parameters<typeof showKeltoAlert>[0];

export function demandDetails(trayecto: Trayecto | null, zone: WorkZone | null): Details {
  const demand = directionDemand(zone);
  const { waitingSeats, interestSeats, deficit, vehiclesNeeded } = demand;
  const needed =
    vehiclesNeeded > 0
      ? ` Kelto necesita ${vehiclesNeeded} ${vehiclesNeeded === 1 ? 'unidad adicional' : 'unidades adicionales'}.`
      : rest(demand);
  return {
    title: 'Demanda del trayecto',
    message: trayecto
      ? `${trayectoLabel(trayecto)}\n\n${waitingSeats} puestos solicitados · ${interestSeats} puestos en avisos. ${deficit} pendientes de cobertura.${needed}`
      : 'Selecciona un trayecto para ver su demanda en tiempo real.',
    tone: demandReading(demand).value >= 70 ? 'warning' : 'info',
    icon: 'people-outline',
  };
}

export function coverageDetails(trayecto: Trayecto | null, zone: WorkZone | null): Details {
  const demand = directionDemand(zone);
  const units = Math.max(0, Number(zone?.activeVehicles) || 0);
  const { tone, value } = coverageReading(demand);
  const isMeasured = tone !== 'idle';
  const missing =
    demand.vehiclesNeeded > 0
      ? ` Faltan ${demand.vehiclesNeeded} para equilibrar la cobertura.`
      : rest(demand);
  return {
    title: 'Cobertura del trayecto',
    message: trayecto
      ? `${trayectoLabel(trayecto)}\n\n${units} ${units === 1 ? 'unidad activa' : 'unidades activas'}.${missing}`
      : 'Selecciona un trayecto para consultar su cobertura.',
    tone: isMeasured ? (value >= 100 ? 'success' : 'warning') : 'info',
    icon: 'git-network-outline',
  };
}

export function seatsDetails({
  unit,
  isMarkedFull,
}: Pick<HomeData, 'unit' | 'isMarkedFull'>): Details {
  const { capacity, occupied, free } = seatsOf(unit);
  const left = `${free} ${free === 1 ? 'puesto disponible' : 'puestos disponibles'}`;
  return {
    title: 'Ocupación de tu Kelto',
    message: isMarkedFull
      ? `La unidad está marcada como llena. Capacidad registrada: ${capacity} puestos.`
      : `${occupied} de ${capacity} puestos ocupados. Te quedan ${left}.`,
    tone: seatsReading(unit, isMarkedFull).tone === 'hot' ? 'warning' : 'info',
    icon: 'car-sport-outline',
  };
}

function rest({ known, total }: DirectionDemand): string {
  if (!known) return ' Demanda por verificar.';
  return total > 0 ? ' Cobertura estimada suficiente.' : ' Sin demanda pendiente.';
}
