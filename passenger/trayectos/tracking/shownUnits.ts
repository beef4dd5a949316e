import { serviceNow } from '@/core/api/serviceTime';
import { identifiedRows } from '@/core/tools/rows';
import { metersBetween } from '@/domain/coordinates';
import type { TrackedUnit } from '@/domain/corridors';
import { isVisibleTrackingUnit } from '@/passenger/maps/trackingSignal';

/** A vehicle on its way to a screen. A single report of the channel carries less than the whole record. */
export type ShownUnit = Pick<TrackedUnit, 'id' | 'lat' | 'lng'> &
  Partial<Omit<TrackedUnit, 'route' | 'status' | 'signal' | 'occupancyStatus'>> & {
    route?: Partial<TrackedUnit['route']> | string | null;
    status?: string;
    signal?: string;
    occupancyStatus?: string;
    isFavorite?: boolean;
    /** How fast it comes, as the service last said. */
    minutesPerMeter?: number;
  };

/** Positions of a standing vehicle differ by less. */
const JITTER_METERS = 1.2;

/** The vehicles of an answer or a message that may be on the map. */
export function visibleUnits(rows: unknown, now = serviceNow()): ShownUnit[] {
  return identifiedRows<ShownUnit>(rows)
    .filter((unit) => isVisibleTrackingUnit(unit, now))
    .map((unit) => ({ ...unit, lat: Number(unit.lat), lng: Number(unit.lng) }));
}

/** The vehicle after a report: one that stands keeps its place to the last digit. */
export function mergeUnitUpdate(current: ShownUnit, update: ShownUnit): ShownUnit {
  const hasMoved = !(metersBetween(placeOf(current), placeOf(update)) < JITTER_METERS);
  const { lat, lng } = hasMoved ? update : current;
  return { ...current, ...update, lat, lng };
}

export const placeOf = ({ lat, lng }: ShownUnit) => ({ latitude: lat, longitude: lng });

/**
 * What was read every now and then, joined with what the channel tells at once. While the channel is
 * `authoritative` its list is the whole truth. Of two reports on one vehicle the newer one counts: the
 * channel's last word may be minutes old when its line was cut.
 */
export function mergeTrackedUnits(
  polled: readonly ShownUnit[],
  live: readonly ShownUnit[],
  authoritative = false,
): ShownUnit[] {
  const polledById = new Map(polled.map((unit) => [unit.id, unit]));
  const joined = new Map(authoritative ? [] : polledById);
  for (const unit of live) joined.set(unit.id, newerOnTop(polledById.get(unit.id), unit));
  return visibleUnits(Array.from(joined.values()));
}

const seenAt = ({ lastSeenAt }: ShownUnit) => Date.parse(lastSeenAt ?? '') || 0;

export function newerOnTop(polled: ShownUnit | undefined, live: ShownUnit): ShownUnit {
  if (!polled) return live;
  return seenAt(polled) > seenAt(live) ? { ...live, ...polled } : { ...polled, ...live };
}
