import { serviceNow } from '@/core/api/serviceTime';
import { identifiedRows } from '@/core/tools/rows';
import { metersBetween, placeOf } from '@/domain/coordinates';
import type { TrackedUnit } from '@/domain/corridors';
import { isVisibleTrackingUnit } from '@/passenger/maps/trackingSignal';

/**
 * A vehicle as screens show it. Most fields are optional, since a report from the channel has fewer
 * than the full record.
 */
export type ShownUnit = Pick<TrackedUnit, 'id' | 'lat' | 'lng'> &
  Partial<Omit<TrackedUnit, 'route' | 'status' | 'signal' | 'occupancyStatus'>> & {
    route?: Partial<TrackedUnit['route']> | string | null;
    status?: string;
    signal?: string;
    occupancyStatus?: string;
    isFavorite?: boolean;
    /** Its pace towards the passenger, from the service's last answer. */
    minutesPerMeter?: number;
    /** Whether it has passed the passenger, but will do so again, according to the same answer. */
    comesBack?: boolean;
  };

/** The reported positions of a standing vehicle differ by less than this. */
const JITTER_METERS = 1.2;

/** The vehicles of an answer or an event that may be on the map. */
export function visibleUnits(rows: unknown, now = serviceNow()): ShownUnit[] {
  return identifiedRows<ShownUnit>(rows)
    .filter((unit) => isVisibleTrackingUnit(unit, now))
    .map((unit) => ({ ...unit, lat: Number(unit.lat), lng: Number(unit.lng) }));
}

/** The vehicle after a report. If it is standing, its position stays exactly the same. */
export function mergeUnitUpdate(current: ShownUnit, update: ShownUnit): ShownUnit {
  const hasMoved = !(metersBetween(placeOf(current), placeOf(update)) < JITTER_METERS);
  const { lat, lng } = hasMoved ? update : current;
  return { ...current, ...update, lat, lng };
}

/**
 * Joins the polled vehicles with those from the channel. While the channel is `authoritative`, only
 * its vehicles are shown. The newer of two reports on a vehicle wins, since the channel's last one
 * may be minutes old after a lost connection.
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
