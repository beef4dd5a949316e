import { serviceNow } from '@/core/api/serviceTime';
import { displayedNumber } from '@/core/tools/rows';
import type { Region } from '@/device/map/types';
import { type Coordinates, pointQuery } from '@/domain/coordinates';
import type { PublishedRoute } from '@/domain/corridors';
import { normalizeLocationName } from '@/domain/venezuelanPlaces';
import { theTime } from '@/domain/venezuelaTime';
import type { TrackingSignal } from '@/passenger/maps/trackingSignal';

import type { ShownUnit } from './shownUnits';
import { unitSignal } from './unitLabels';

export type UnitFilter = 'all' | 'favorites' | 'cars' | 'busetas' | 'buses';

const near = (point?: Coordinates | null) => (point ? `?${pointQuery(point)}` : '');

export const trackingUrl = (routeId?: string, point?: Coordinates | null): string =>
  `/client/tracking${routeId ? `/${encodeURIComponent(routeId)}` : ''}${near(point)}`;

export const routeSearchUrl = (point?: Coordinates | null): string =>
  `/client/routes/search${near(point)}`;

/** Rounded to about 100 m, so that a few steps don't cause new requests. */
export const pointKey = (point?: Coordinates | null) =>
  [point?.latitude, point?.longitude].map((degrees) => degrees?.toFixed(3));

export function matchesUnitType(unit: ShownUnit, filter: UnitFilter): boolean {
  const type = String(unit.type ?? '').toUpperCase();
  switch (filter) {
    case 'favorites':
      return unit.isFavorite === true;
    case 'cars':
      return type.includes('CARRO');
    case 'busetas':
      return type.includes('BUSETA') || type.includes('VAN');
    case 'buses':
      return type.includes('AUTOBUS') || type === 'BUS';
    default:
      return true;
  }
}

function matchesSearch({ code, plate, route }: ShownUnit, words: string): boolean {
  const ofRoute = typeof route === 'object' ? [route?.code, route?.name] : ['', route];
  const line = [code, plate, ...ofRoute].map((part) => part ?? '').join(' ');
  return normalizeLocationName(line).includes(words);
}

export const signalOrder = (signal: TrackingSignal): number =>
  signal === 'LIVE' ? 0 : signal === 'STALE' ? 1 : 2;

const LAST = 9999;

/**
 * The vehicles that match the filter and the search. Live ones come first, then those that arrive
 * first.
 */
export function listedUnits(
  units: readonly ShownUnit[],
  filter: UnitFilter,
  search: string,
  now = serviceNow(),
): ShownUnit[] {
  const words = normalizeLocationName(search);
  const rank = (unit: ShownUnit) => [
    signalOrder(unitSignal(unit, now)),
    displayedNumber(unit.etaMinutes) ?? LAST,
    displayedNumber(unit.distanceKm) ?? LAST,
  ];
  return units
    .filter((unit) => matchesUnitType(unit, filter) && matchesSearch(unit, words))
    .map((unit) => ({ unit, rank: rank(unit) }))
    .sort((a, b) => {
      const differing = a.rank.findIndex((value, index) => value !== b.rank[index]);
      return (a.rank[differing] ?? 0) - (b.rank[differing] ?? 0);
    })
    .map(({ unit }) => unit);
}

/** `key` is the id of a trayecto or its code, since links may have either. */
export const chosenRoute = (routes: readonly PublishedRoute[], key: string) =>
  key ? routes.find(({ id, code }) => id === key || code === key) : undefined;

export const validUnitCoordinates = ({ lat, lng }: ShownUnit): boolean =>
  [lat, lng].every((value) => Number.isFinite(Number(value)));

const CLOSE_UP = 0.018;

export const followRegionForUnit = ({ lat, lng }: ShownUnit): Region => ({
  latitude: Number(lat),
  longitude: Number(lng),
  latitudeDelta: CLOSE_UP,
  longitudeDelta: CLOSE_UP,
});

export function formatUpdatedAt(time?: string | null): string {
  if (!time) return 'Esperando la primera actualización';
  const clock = new Date(time);
  if (Number.isNaN(clock.getTime())) return 'Información actualizada';
  const hours = clock.getHours();
  const digits = [hours % 12 || 12, clock.getMinutes(), clock.getSeconds()]
    .map((value) => String(value).padStart(2, '0'))
    .join(':');
  return `Actualizado a ${theTime(digits)} ${hours < 12 ? 'a.\u00a0m.' : 'p.\u00a0m.'}`;
}
