import { plural } from '@/domain/plural';
import type { DriverUnit } from '@/domain/units';
import { instantOf } from '@/domain/venezuelaTime';
import { directionDemand, type DirectionDemand } from '@/driver/dispatch/trayectos/coverage';
import type { WorkZone } from '@/driver/journey/workZones';

/** The values of the three gauges on the home screen. */

export type Tone = 'good' | 'warn' | 'hot' | 'idle';

export interface Reading {
  label: string;
  /** The position of the needle, from 0 to 100. */
  value: number;
  valueText: string;
  caption: string;
  tone: Tone;
}

const USUAL_CAPACITY = 4;
const FRESH_SECONDS = 90;

const between = (least: number, value: number, most: number) =>
  Math.min(most, Math.max(least, value));

export function seatsOf(unit: Pick<DriverUnit, 'capacity' | 'occupancy'> | null) {
  const capacity = Math.max(1, Number(unit?.capacity) || USUAL_CAPACITY);
  const occupied = between(0, Number(unit?.occupancy) || 0, capacity);
  return { capacity, occupied, free: capacity - occupied };
}

export function demandReading(demand: DirectionDemand): Reading {
  const { known, total, deficit, vehiclesNeeded } = demand;
  const value = between(0, Math.round(deficit * 14 + vehiclesNeeded * 24), 100);
  const captionOfKnown =
    deficit > 0 ? `${deficit} pendientes` : total > 0 ? 'cubierta' : 'sin demanda';
  return {
    label: 'Demanda',
    value,
    valueText: known ? String(total) : '—',
    caption: known ? captionOfKnown : 'por verificar',
    tone: known && total > 0 ? demandTone(value) : 'idle',
  };
}

function demandTone(value: number): Tone {
  if (value >= 70) return 'hot';
  return value >= 30 ? 'warn' : 'good';
}

export function coverageReading({ known, total, deficit }: DirectionDemand): Reading {
  const isMeasured = known && total > 0;
  const covered = Math.max(0, total - deficit);
  const percent = isMeasured ? Math.round((100 * covered) / total) : 0;
  const captionOfKnown = isMeasured ? `${covered}/${total} puestos` : 'sin demanda';
  return {
    label: 'Cobertura',
    value: percent,
    valueText: isMeasured ? `${percent}%` : '—',
    caption: known ? captionOfKnown : 'por verificar',
    tone: isMeasured ? coverageTone(percent) : 'idle',
  };
}

function coverageTone(percent: number): Tone {
  if (percent >= 100) return 'good';
  return percent >= 50 ? 'warn' : 'hot';
}

export function seatsReading(
  unit: Pick<DriverUnit, 'capacity' | 'occupancy'> | null,
  isMarkedFull: boolean,
): Reading {
  const { capacity, occupied, free } = seatsOf(unit);
  const percent = Math.round((occupied / capacity) * 100);
  return {
    label: 'Cupos',
    value: percent,
    valueText: isMarkedFull ? 'LLENO' : String(free),
    caption: isMarkedFull ? 'sin cupos' : `${free} libre${plural(free)}`,
    tone: isMarkedFull || percent >= 90 ? 'hot' : percent >= 60 ? 'warn' : 'good',
  };
}

export type Signal = 'Activo' | 'Débil' | 'Revisar';

/** How well the service knows where the unit is. */
export function gpsSignal(
  unit: Pick<DriverUnit, 'lat' | 'lng' | 'lastSeenAt'> | null,
  now: number,
  freshSeconds = FRESH_SECONDS,
): Signal {
  if (!Number.isFinite(unit?.lat) || !Number.isFinite(unit?.lng)) return 'Revisar';
  const seenAt = unit?.lastSeenAt ? instantOf(unit.lastSeenAt) : NaN;
  return Math.round((now - seenAt) / 1000) <= freshSeconds ? 'Activo' : 'Débil';
}

/** The look of the card with the driver's trayecto. */
export function directionTone(zone: WorkZone | null): 'info' | 'calm' | 'hot' | 'active' {
  if (!zone) return 'info';
  const { known, deficit, total } = directionDemand(zone);
  if (!known) return 'calm';
  if (deficit > 0) return 'hot';
  return total > 0 ? 'active' : 'calm';
}
