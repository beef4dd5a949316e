import { read } from '@/core/api/read';
import { onAccountLeft } from '@/core/session/session';
import { storedUser } from '@/core/session/storedSession';
import { WORK_ZONE_KEY } from '@/core/storage/keys';
import { deleteStoredItem, getStoredItem, setStoredItem } from '@/core/storage/secureItems';
import type { WorkZone as SentZone } from '@/domain/corridors';
import { finite } from '@/driver/kit/finite';

const COUNTERS = [
  'requestCount',
  'waitingSeats',
  'interestSeats',
  'interestRequests',
  'availableSeatsNeeded',
  'activeVehicles',
  'availableSeats',
  'vehiclesNeeded',
  'averageVehicleCapacity',
  'priorityScore',
  'forecastSeats',
  'demandSeats',
  'recentRequests',
] as const;

type Known = 'id' | 'code' | 'name' | 'enabled' | 'corridor';

/** One direction of an authorised trayecto, as the driver chooses it and the phone keeps it. */
export interface WorkZone extends Partial<Omit<SentZone, Known>> {
  id: string;
  code: string;
  name: string;
  enabled: boolean;
  /** Whether the service has validated this direction. Journeys can only go in such directions. */
  remote: boolean;
}

export const NO_WORK_ZONES =
  'No pudimos cargar los sentidos de tu trayecto autorizado. Intenta nuevamente o contacta a soporte KELTO.';

type Row = Record<string, unknown>;

/**
 * Loads the directions in which the driver may work. If there are none or the call fails, it
 * rejects with `strict`, and otherwise returns an empty list.
 */
export async function loadWorkZones(city?: string | null, strict = false): Promise<WorkZone[]> {
  try {
    let rows = city ? await fetchZones(`?city=${encodeURIComponent(city)}`) : [];
    if (rows.length === 0) rows = await fetchZones('');
    const zones = rows.map(workZone).filter(isUsable);
    if (zones.length === 0 && strict) {
      throw new Error(NO_WORK_ZONES);
    }
    return zones;
  } catch (error) {
    if (strict) throw error;
    return [];
  }
}

async function fetchZones(query: string): Promise<Row[]> {
  const answer = await read<Row[] | { zones?: Row[] } | null>(`/driver/work-zones${query}`);
  const rows = Array.isArray(answer) ? answer : answer?.zones;
  return Array.isArray(rows) ? rows.filter((row) => row && typeof row === 'object') : [];
}

const isUsable = (zone: WorkZone) =>
  Boolean(
    zone.id && zone.name && zone.enabled && zone.authorizedRouteId && zone.authorizedDirection,
  );

function workZone(row: Row): WorkZone {
  const corridor = (row.corridor ?? {}) as Row;
  const direction = row.authorizedDirection;
  const counters = COUNTERS.map((name) => [name, finite(row[name])] as const);
  return {
    ...Object.fromEntries(counters.filter(([, value]) => value !== undefined)),
    id: text(row.id) ?? '',
    code: text(row.code ?? row.slug) ?? '',
    name: text(row.name ?? row.label) ?? '',
    city: text(row.city),
    corridorId: text(corridor.id ?? row.corridorId),
    authorizedRouteId:
      typeof row.authorizedRouteId === 'string' ? row.authorizedRouteId : undefined,
    authorizedDirection: direction === 'OUTBOUND' || direction === 'RETURN' ? direction : undefined,
    radiusMeters: finite(row.radiusMeters),
    centerLat: finite(row.centerLat),
    centerLng: finite(row.centerLng),
    subtitle: text(row.subtitle ?? row.description ?? corridor.name),
    recommendation: text(row.recommendation),
    demand: text(row.demand)?.toUpperCase() as WorkZone['demand'],
    enabled: row.enabled !== false,
    remote: true,
  };
}

const text = (value: unknown) =>
  value === null || value === undefined ? undefined : String(value);

interface Kept {
  zone: WorkZone;
  accountId: string | undefined;
}

/**
 * The direction that this driver last chose on this phone. One that another driver chose doesn't
 * count.
 */
export async function getStoredWorkZone(): Promise<WorkZone | null> {
  const stored = await getStoredItem(WORK_ZONE_KEY);
  if (!stored) return null;
  try {
    const { zone, accountId } = JSON.parse(stored) as Partial<Kept>;
    return zone && accountId === (await storedUser())?.id ? zone : null;
  } catch {
    return null;
  }
}

export async function storeWorkZone(zone: WorkZone): Promise<void> {
  const kept: Kept = { zone, accountId: (await storedUser())?.id };
  await setStoredItem(WORK_ZONE_KEY, JSON.stringify(kept));
}

export const clearStoredWorkZone = () => deleteStoredItem(WORK_ZONE_KEY);

// The next driver on this phone has to choose a direction again.
onAccountLeft(() => void clearStoredWorkZone().catch(() => undefined));
