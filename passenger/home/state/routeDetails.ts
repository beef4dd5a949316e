import type { PublishedDirection, PublishedRoute } from '@/domain/corridors';

export interface RouteDetails {
  name: string;
  toward?: string;
  distance?: string;
  duration?: string;
  /** The fare for one seat. */
  fare?: string;
}

export function routeDetails(route: PublishedRoute, direction?: PublishedDirection): RouteDetails {
  const { name, origin, destination } = route;
  // The trayecto's own figures are those of its outbound direction.
  const isWayBack = direction?.direction === 'VUELTA';
  const km =
    positive((direction?.distanceMeters ?? 0) / 1000) ??
    (isWayBack ? undefined : positive(route.distanceKm));
  const minutes =
    positive(Math.ceil((direction?.durationSeconds ?? 0) / 60)) ??
    (isWayBack ? undefined : positive(route.durationMinutes));
  const cents = direction?.fareUsdCents;
  return {
    name: name || [origin, destination].filter(Boolean).join(' – ') || 'Trayecto KELTO',
    toward: direction && directionPlaceName(route, direction.direction, direction.toward),
    distance: km === undefined ? undefined : `${km.toFixed(1).replace('.', ',')} km`,
    duration: minutes === undefined ? undefined : `${Math.round(minutes)} min aprox.`,
    fare:
      Number.isSafeInteger(cents) && Number(cents) > 0
        ? `$${(Number(cents) / 100).toFixed(2)} / puesto`
        : undefined,
  };
}

const positive = (value: unknown) =>
  typeof value === 'number' && Number.isFinite(value) && value > 0 ? value : undefined;

const OPEN_LOCATION_CODE = /^[02-9CFGHJMPQRVWX]{2,8}\+[2-9CFGHJMPQRVWX]{2,3}(\s|$)/i;
const PLAIN_NUMBER = /^[+-]?\d+(\.\d+)?$/;

/** The part of an address that people say. Undefined for codes and numbers. */
export function naturalPlaceName(text?: string | null): string | undefined {
  const [first = ''] = (text ?? '').trim().split(',');
  const name = first.trim();
  const isPlace = name !== '' && !OPEN_LOCATION_CODE.test(name) && !PLAIN_NUMBER.test(name);
  return isPlace ? name.replaceAll(/\s+/g, ' ') : undefined;
}

const BETWEEN_PLACES = /\s+[-–—]\s+|\s*→\s*/;

/**
 * The name of the place to which a direction leads. If the direction doesn't name it, this looks at
 * the ends and the name of the trayecto.
 */
export function directionPlaceName(
  { name, origin, destination }: Partial<Pick<PublishedRoute, 'name' | 'origin' | 'destination'>>,
  sense: string,
  toward?: string,
): string | undefined {
  const told = naturalPlaceName(toward);
  if (told) return told;
  const parts = (name ?? '')
    .split(BETWEEN_PLACES)
    .map((part) => naturalPlaceName(part))
    .filter((part) => part !== undefined);
  const end = (index: number) => (parts.length > 1 ? parts.at(index) : undefined);
  if (sense === 'IDA') return naturalPlaceName(destination) ?? end(-1);
  return sense === 'VUELTA' ? (naturalPlaceName(origin) ?? end(0)) : undefined;
}
