import { distanceMeters, nearestOnLine } from '@/domain/geometry';
import type { Place, Point } from '@/domain/geometry';
import { isPlaceName } from '@/domain/placeLabels';
import type { ReverseGeocodeResult } from '@/domain/placeLabels';
import { normalizeLocationName } from '@/domain/venezuelanPlaces';

import { lineFrom } from '../town/pointText';

type Kind = 'point_of_interest' | 'route' | 'neighborhood';

export interface TownPlace {
  id: string;
  kind: Kind;
  name: string;
  /** One point, or the course of a street. */
  line: Point[];
}

const TOWN = 'Maturín';
const TOWN_METERS = 30_000;
const DOORSTEP_METERS = 80;
const SECTOR_METERS = 400;
const STREET_METERS = 700;
const ON_STREET_METERS = 40;

const TABLE: Record<Kind, Record<string, string>> = {
  neighborhood: {
    Centro: '9.7440,-63.1780',
    Tipuro: '9.7880,-63.2004',
    'La Cruz': '9.7195,-63.1705',
    Juanico: '9.7700,-63.1600',
    Boquerón: '9.7400,-63.2250',
    'Las Cocuizas': '9.7548,-63.1495',
    'La Floresta': '9.7610,-63.1840',
    'Los Godos': '9.7300,-63.1960',
    'El Parquecito': '9.7520,-63.1700',
    'Alto Paramaconi': '9.7720,-63.1900',
    'Los Guaritos': '9.7330,-63.1590',
    'Brisas del Aeropuerto': '9.7520,-63.1540',
  },
  route: {
    'Avenida Bolívar': '9.7431,-63.1779 9.7506,-63.1791 9.7560,-63.1820',
    'Avenida Alirio Ugarte Pelayo': '9.7612,-63.1852 9.7745,-63.1921 9.7893,-63.2014',
    'Avenida Libertador': '9.7188,-63.1705 9.7332,-63.1718 9.7420,-63.1735',
    'Avenida Raúl Leoni': '9.7478,-63.1743 9.7583,-63.1688 9.7704,-63.1593',
    'Avenida Orinoco': '9.7396,-63.2262 9.7434,-63.2051 9.7465,-63.1930',
    'Avenida Juncal': '9.7497,-63.1842 9.7512,-63.1770 9.7521,-63.1698',
    'Avenida Universidad': '9.7521,-63.1698 9.7548,-63.1487',
    'Calle Monagas': '9.7440,-63.1840 9.7452,-63.1730',
    'Calle Azcúe': '9.7412,-63.1800 9.7425,-63.1720',
    'Avenida La Paz': '9.7300,-63.1850 9.7390,-63.1830',
  },
  point_of_interest: {
    'Plaza Bolívar': '9.7449,-63.1776',
    'Catedral de Maturín': '9.7509,-63.1766',
    'Terminal de Pasajeros': '9.7356,-63.1738',
    'Mercado Municipal': '9.7405,-63.1812',
    'Hospital Central': '9.7543,-63.1752',
    'Parque La Guaricha': '9.7468,-63.1748',
    'Estadio Monumental': '9.7655,-63.1640',
    'Universidad de Oriente': '9.7700,-63.1930',
    'Centro Comercial Tipuro': '9.7850,-63.1985',
    'Aeropuerto de Maturín': '9.7495,-63.1530',
    'Plaza El Indio': '9.7575,-63.1830',
    'Ambulatorio de La Cruz': '9.7215,-63.1712',
    'Liceo de Boquerón': '9.7410,-63.2190',
  },
};

export const PLACES: TownPlace[] = Object.entries(TABLE).flatMap(([kind, rows]) =>
  Object.entries(rows).map(([name, line]) => ({
    id: `lugar-${normalizeLocationName(name).replace(/\s+/g, '-')}`,
    kind: kind as Kind,
    name,
    line: lineFrom(line),
  })),
);

/** The point that stands for the whole place. */
export const pointOf = ({ line }: TownPlace): Point =>
  line[Math.floor(line.length / 2)] ?? { lat: 0, lng: 0 };

const metersTo = (place: TownPlace, point: Point) =>
  place.line.length > 1
    ? nearestOnLine(place.line, point).offMeters
    : distanceMeters(pointOf(place), point);

function nearest(kind: Kind, point: Point, within = Infinity): TownPlace | undefined {
  return PLACES.filter((place) => place.kind === kind)
    .map((place) => ({ place, meters: metersTo(place, point) }))
    .filter(({ meters }) => meters <= within)
    .toSorted((a, b) => a.meters - b.meters)[0]?.place;
}

/** The street that a point is called after. It may be some blocks away. */
export const streetNear = (point: Point) => nearest('route', point, STREET_METERS);

/** The name of the street on which a point lies. */
export const streetAt = (point: Point) => nearest('route', point, ON_STREET_METERS)?.name;

/** The area of a place, such as "Centro, Maturín". A street has several, so `at` says where. */
export function areaOf(place: TownPlace, at = pointOf(place)): string {
  if (place.kind === 'neighborhood') return TOWN;
  const point = place.kind === 'route' ? at : pointOf(place);
  return [nearest('neighborhood', point)?.name, TOWN].filter(Boolean).join(', ');
}

/**
 * A short name for a point, such as "Sector Plaza Bolívar, Avenida Bolívar", or "" outside the town.
 * An avenue crosses half the town, so the landmark or the quarter comes first: a text that is too
 * long loses its end. Unlike "cerca de", "Sector" needs no article, and can follow "en" or "hasta".
 */
function nameOf(point: Point): string {
  const quarter = nearest('neighborhood', point, TOWN_METERS);
  if (!quarter) return '';
  const landmark = nearest('point_of_interest', point, SECTOR_METERS);
  if (landmark && metersTo(landmark, point) <= DOORSTEP_METERS) {
    return `${landmark.name}, ${areaOf(landmark).replace(`, ${TOWN}`, '')}`;
  }
  const area = landmark ? `Sector ${landmark.name}` : quarter.name;
  return [area, streetNear(point)?.name].filter(Boolean).join(', ');
}

export const labelOf = (point: Point): string => nameOf(point) || TOWN;

/** The same name for the app's maps, which choose the most telling one of a list. */
export function namesOf(point: Point): ReverseGeocodeResult[] {
  const formattedAddress = nameOf(point);
  return formattedAddress ? [{ formattedAddress, types: ['street_address'] }] : [];
}

export const placeAt = (point: Point): Place => ({ ...point, label: labelOf(point) });

/** Keeps the passenger's name for a place, unless it says nothing. Drivers read it, too. */
export const named = (place: Place): Place => (isPlaceName(place.label) ? place : placeAt(place));
