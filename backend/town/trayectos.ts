import { encodePolyline, lengthMeters, roadThrough } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';
import type { Direction } from '@/domain/values';

import { lineFrom } from './pointText';

/** An authorised route of the town. Units drive it there (IDA) and back (VUELTA). */
export interface Trayecto {
  id: string;
  code: string;
  name: string;
  origin: string;
  destination: string;
  color: string;
  /** For one seat. */
  fareUsdCents: number;
  /** From origin to destination. */
  line: Point[];
  /** From destination to origin. Null if that is the same way. */
  wayBack: Point[] | null;
  polyline: string;
  lengthMeters: number;
}

/**
 * `back` is only needed if the way back uses other streets. Everything that is saved names its
 * trayecto by the code: never give a code to another line, even after its own was removed.
 */
type Row = [
  code: string,
  name: string,
  color: string,
  fare: number,
  anchors: string,
  back?: string,
];

const ROWS: Row[] = [
  [
    'T-01',
    'Centro → Tipuro',
    '#18A653',
    75,
    '9.7431,-63.1779 9.7506,-63.1791 9.7612,-63.1852 9.7745,-63.1921 9.7893,-63.2014',
  ],
  [
    'T-02',
    'La Cruz → Juanico',
    '#246BFD',
    60,
    '9.7188,-63.1705 9.7332,-63.1718 9.7478,-63.1743 9.7583,-63.1688 9.7704,-63.1593',
  ],
  [
    'T-03',
    'Boquerón → Las Cocuizas',
    '#F08C00',
    80,
    '9.7396,-63.2262 9.7434,-63.2051 9.7497,-63.1842 9.7521,-63.1698 9.7548,-63.1487',
  ],
];

const STEP_METERS = 60;

export const TRAYECTOS: readonly Trayecto[] = ROWS.map(
  ([code, name, color, fareUsdCents, anchors, back]) => {
    const [origin = '', destination = ''] = name.split(' → ');
    const line = lineThrough(anchors);
    return {
      id: `trayecto-${code.toLowerCase()}`,
      code,
      name,
      origin,
      destination,
      color,
      fareUsdCents,
      line,
      wayBack: back ? lineThrough(back) : null,
      polyline: encodePolyline(line),
      lengthMeters: lengthMeters(line),
    };
  },
);

export const findTrayecto = (id: string | null | undefined): Trayecto | undefined =>
  TRAYECTOS.find((trayecto) => trayecto.id === id);

function lineThrough(anchors: string): Point[] {
  return roadThrough(lineFrom(anchors), STEP_METERS);
}

/**
 * One way along a trayecto. Its zone is the place that it leads to. A journey is headed for a zone.
 */
export interface TownDirection {
  id: string;
  direction: Direction;
  zoneId: string;
  trayecto: Trayecto;
  /** The places at its two ends. */
  from: string;
  toward: string;
  /** In driving order. */
  line: readonly Point[];
  polyline: string;
  lengthMeters: number;
}

const directionOf = (trayecto: Trayecto, direction: Direction): TownDirection => {
  const isOut = direction === 'IDA';
  const key = `${trayecto.code}-${direction}`.toLowerCase();
  const line = isOut ? trayecto.line : (trayecto.wayBack ?? trayecto.line.toReversed());
  return {
    id: `sentido-${key}`,
    direction,
    zoneId: `zona-${key}`,
    trayecto,
    from: isOut ? trayecto.origin : trayecto.destination,
    toward: isOut ? trayecto.destination : trayecto.origin,
    line,
    polyline: encodePolyline(line),
    lengthMeters: lengthMeters(line),
  };
};

/** Both directions of each trayecto, IDA first. */
export const DIRECTIONS: readonly TownDirection[] = TRAYECTOS.flatMap((trayecto) => [
  directionOf(trayecto, 'IDA'),
  directionOf(trayecto, 'VUELTA'),
]);

/** The streets that vehicles use, those of both directions only once. */
export const ROADS: readonly TownDirection[] = DIRECTIONS.filter(
  ({ direction, trayecto }) => direction === 'IDA' || trayecto.wayBack,
);

export const directionsOf = (routeId: string | null | undefined): TownDirection[] =>
  DIRECTIONS.filter(({ trayecto }) => trayecto.id === routeId);

export const directionToZone = (zoneId: string | null | undefined): TownDirection | undefined =>
  DIRECTIONS.find((direction) => direction.zoneId === zoneId);

export const opposite = ({ trayecto, id }: TownDirection): TownDirection | undefined =>
  directionsOf(trayecto.id).find((other) => other.id !== id);
