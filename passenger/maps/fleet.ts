import { displayedNumber, identifiedRows } from '@/core/tools/rows';
import type { TrackedUnit, UnitArrival } from '@/domain/corridors';

import type { DemoAnswers, NearbyFlow, NearbyFlows } from './answers';

/** Whether a simulated vehicle can take the passenger. */
export interface DemoReception {
  demoCanReceive: boolean;
  /** Minutes until the vehicle is level with the passenger, or null if that isn't known. */
  demoMinutes: number | null;
  /** Metres between the vehicle and the passenger along the trayecto, even after it has passed. */
  demoDistanceMeters?: number;
}

/** A vehicle on the home. A simulated one also says whether it can take the passenger. */
export type HomeUnit = TrackedUnit & Partial<DemoReception> & { demoEtaSpeed?: number };

/**
 * What the home says about a vehicle's arrival. Without an answer from the service, the distance is
 * known only for simulated vehicles.
 */
export type HomeArrival = Omit<UnitArrival, 'roadDistanceMeters'> & { roadDistanceMeters?: number };

export const isDemoUnit = ({ id }: { id: string }) => id.startsWith('demo-kelto-');

export const freeSeats = ({ seatsAvailable }: { seatsAvailable?: unknown }): number =>
  Math.max(0, displayedNumber(seatsAvailable) ?? 0);

export function realUnits(
  flows: NearbyFlows | null | undefined,
  nearby: readonly NearbyFlow[],
): HomeUnit[] {
  const listed = identifiedRows<TrackedUnit>(flows?.units);
  return placedUnits(listed.length > 0 ? listed : nearby.flatMap(({ units }) => units ?? []));
}

export const demoUnits = ({ session, localFleet }: DemoAnswers): HomeUnit[] =>
  placedUnits(session.fleet ?? localFleet ?? []);

/**
 * One vehicle for each id: in the place of the first row with that id, with the data of the last.
 */
function placedUnits(rows: readonly TrackedUnit[]): TrackedUnit[] {
  const units = new Map<string, TrackedUnit>();
  for (const row of identifiedRows<TrackedUnit>(rows)) {
    const [lat, lng] = [displayedNumber(row.lat), displayedNumber(row.lng)];
    if (lat === null || lng === null || Math.abs(lat) > 90 || Math.abs(lng) > 180) continue;
    // Keep the same object where possible, so that an unchanged vehicle isn't rendered again.
    units.set(row.id, row.lat === lat && row.lng === lng ? row : { ...row, lat, lng });
  }
  return [...units.values()];
}

/**
 * A row for each vehicle. Without an answer from the service, only a simulated vehicle has an
 * arrival time.
 */
export function homeArrivals(
  answered: readonly UnitArrival[],
  units: readonly HomeUnit[],
): HomeArrival[] {
  const rows = new Map<string, HomeArrival>(answered.map((row) => [row.id, row]));
  for (const unit of units) {
    const row = rows.get(unit.id);
    rows.set(
      unit.id,
      row
        ? {
            ...row,
            driverName: row.driverName || unit.driverName,
            toward: unit.toward || row.toward,
            comfort: unit.comfort || row.comfort,
          }
        : unansweredArrival(unit),
    );
  }
  return [...rows.values()];
}

const unansweredArrival = (unit: HomeUnit): HomeArrival => ({
  id: unit.id,
  code: unit.code,
  driverName: unit.driverName,
  toward: unit.toward,
  comfort: unit.comfort,
  lastSeenAt: unit.lastSeenAt,
  seatsAvailable: freeSeats(unit),
  canReceive: unit.demoCanReceive === true,
  roadDistanceMeters: unit.demoDistanceMeters,
  etaMinutes: unit.demoCanReceive ? (unit.demoMinutes ?? null) : null,
});
