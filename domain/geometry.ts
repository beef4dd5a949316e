export interface Point {
  lat: number;
  lng: number;
}

export interface Place extends Point {
  label: string;
}

/** Metres per second. A slower vehicle is standing, or is about to stop. */
export const SLOWEST_DRIVE = 3;

/**
 * How many metres past a place a vehicle may be and still count as beside it. Both positions come
 * from phones, which can be off by tens of metres. The limit is lower for a vehicle that drives or
 * whose speed is unknown, since it may be further away by the time anybody has asked for it.
 */
export const besideMeters = (speed: number | null | undefined): number =>
  typeof speed === 'number' && speed < SLOWEST_DRIVE ? 80 : 30;

const EARTH_METERS = 6_371_000;
// Read these once: no code runs more often than this, and in tests each look-up of `Math` takes
// time.
const { cos, hypot, max, min, sqrt } = Math;

const RADIANS = Math.PI / 180;
const METERS_PER_DEGREE = EARTH_METERS * RADIANS;

/** Metres between two points of one town, where the earth is flat enough. */
export function distanceMeters(a: Point, b: Point): number {
  const east = (b.lng - a.lng) * cos(((a.lat + b.lat) / 2) * RADIANS);
  return hypot(east, b.lat - a.lat) * METERS_PER_DEGREE;
}

/** A part of a line between two of its points. */
interface Segment {
  from: Point;
  to: Point;
  /** Metres in a degree of longitude there. */
  perLongitude: number;
  /** Metres to its end, eastwards and northwards, and its length. */
  east: number;
  north: number;
  length: number;
  /** Metres along the line where it begins. */
  start: number;
}

/**
 * The segments of each line. Hundreds of places are looked for on the same few lines, so each line
 * is measured only once, and must not change afterwards.
 */
const measured = new WeakMap<readonly Point[], Segment[]>();

function segmentsOf(line: readonly Point[]): Segment[] {
  const known = measured.get(line);
  if (known) return known;
  const segments: Segment[] = [];
  let start = 0;
  for (let index = 1; index < line.length; index += 1) {
    const [from, to] = [line[index - 1] as Point, line[index] as Point];
    const perLongitude = METERS_PER_DEGREE * cos(((from.lat + to.lat) / 2) * RADIANS);
    const east = (to.lng - from.lng) * perLongitude;
    const north = (to.lat - from.lat) * METERS_PER_DEGREE;
    const length = distanceMeters(from, to);
    segments.push({ from, to, perLongitude, east, north, length, start });
    start += length;
  }
  measured.set(line, segments);
  return segments;
}

export const lengthMeters = (line: readonly Point[]): number =>
  segmentsOf(line).reduce((sum, { length }) => sum + length, 0);

export const between = (a: Point, b: Point, share: number): Point => ({
  lat: a.lat + (b.lat - a.lat) * share,
  lng: a.lng + (b.lng - a.lng) * share,
});

/** The heading from one point to another in degrees: 0 is north, 90 east. */
export function headingDegrees(from: Point, to: Point): number {
  const east = (to.lng - from.lng) * cos(from.lat * RADIANS);
  return (Math.atan2(east, to.lat - from.lat) / RADIANS + 360) % 360;
}

export interface PlaceOnLine {
  point: Point;
  /** Metres from the line. */
  offMeters: number;
  /** Metres along the line from its beginning. */
  alongMeters: number;
}

/** How much of a segment, from 0 to 1, lies before its place that is nearest to a point. */
function shareBefore(segment: Segment, point: Point): number {
  const { from, perLongitude, east, north, length } = segment;
  if (!length) return 0;
  const pointEast = (point.lng - from.lng) * perLongitude;
  const pointNorth = (point.lat - from.lat) * METERS_PER_DEGREE;
  return min(1, max(0, (pointEast * east + pointNorth * north) / (length * length)));
}

/**
 * For each segment of a line, in driving order, how far its nearest place is from a point, and how
 * far along the line. `nearest` is the index of the nearest one. Hundreds of vehicles are looked for
 * at a time, and lists of numbers take less time than objects would.
 */
export function feetOnLine(line: readonly Point[], point: Point) {
  const offMeters: number[] = [];
  const alongMeters: number[] = [];
  let nearest = 0;
  for (const segment of segmentsOf(line)) {
    const { from, to, perLongitude, length, start } = segment;
    const share = shareBefore(segment, point);
    // Measured from here, a point on the line is exactly 0 m away each time that the line passes it.
    const east = (point.lng - (from.lng + (to.lng - from.lng) * share)) * perLongitude;
    const north = (point.lat - (from.lat + (to.lat - from.lat) * share)) * METERS_PER_DEGREE;
    // `hypot` is much slower in Node.js and browsers.
    const off = sqrt(east * east + north * north);
    alongMeters.push(start + share * length);
    if (offMeters.push(off) > 1 && off < (offMeters[nearest] ?? 0)) nearest = offMeters.length - 1;
  }
  return { offMeters, alongMeters, nearest };
}

/** The place on the line that is nearest to a point. */
export function nearestOnLine(line: readonly Point[], point: Point): PlaceOnLine {
  const feet = feetOnLine(line, point);
  return placeOfFoot(line, point, feet, feet.nearest);
}

function placeOfFoot(
  line: readonly Point[],
  point: Point,
  { offMeters, alongMeters }: ReturnType<typeof feetOnLine>,
  index: number,
): PlaceOnLine {
  const segment = segmentsOf(line)[index];
  if (!segment) return { point, offMeters: Infinity, alongMeters: 0 };
  return {
    point: between(segment.from, segment.to, shareBefore(segment, point)),
    offMeters: offMeters[index] ?? Infinity,
    alongMeters: alongMeters[index] ?? 0,
  };
}

/**
 * Each place where the line passes a point, in driving order. Leaves out those that are more than
 * `slackMeters` further away than the nearest one.
 */
export function passesOnLine(
  line: readonly Point[],
  point: Point,
  slackMeters: number,
): [PlaceOnLine, ...PlaceOnLine[]] {
  const feet = feetOnLine(line, point);
  const offMeters = (index: number) => feet.offMeters[index] ?? Infinity;
  const most = offMeters(feet.nearest) + slackMeters;
  const [first = nearestOnLine(line, point), ...others] = feet.offMeters.flatMap((off, index) =>
    off <= most && off < offMeters(index - 1) && off <= offMeters(index + 1)
      ? placeOfFoot(line, point, feet, index)
      : [],
  );
  return [first, ...others];
}

/**
 * The part of a line between two distances from its beginning. It runs backwards if the first
 * distance is greater.
 */
export function stretchOf(line: readonly Point[], fromMeters: number, toMeters: number): Point[] {
  if (fromMeters > toMeters) return stretchOf(line, toMeters, fromMeters).reverse();
  const inner: Point[] = [];
  let alongMeters = 0;
  for (let index = 1; index < line.length && alongMeters < toMeters; index += 1) {
    if (index > 1 && alongMeters > fromMeters) inner.push(line[index - 1] as Point);
    alongMeters += distanceMeters(line[index - 1] as Point, line[index] as Point);
  }
  return [pointAlong(line, fromMeters), ...inner, pointAlong(line, toMeters)];
}

/**
 * The point at this distance from the line's beginning. For a distance outside the line, it is the
 * nearest end.
 */
export function pointAlong(line: readonly Point[], meters: number): Point {
  let rest = max(0, meters);
  for (let index = 1; index < line.length; index += 1) {
    const [from, to] = [line[index - 1] as Point, line[index] as Point];
    const length = distanceMeters(from, to);
    if (rest <= length) return between(from, to, length ? rest / length : 0);
    rest -= length;
  }
  return line.at(-1) as Point;
}

/** The line as an encoded polyline with five decimals, as maps read it. */
export function encodePolyline(line: readonly Point[]): string {
  let [lastLat, lastLng] = [0, 0];
  let text = '';
  for (const point of line) {
    const lat = Math.round(point.lat * 1e5);
    const lng = Math.round(point.lng * 1e5);
    text += encodeNumber(lat - lastLat) + encodeNumber(lng - lastLng);
    [lastLat, lastLng] = [lat, lng];
  }
  return text;
}

/** Decodes a polyline. If the text breaks off, the complete points are kept. */
export function decodePoints(text: string): Point[] {
  const line: Point[] = [];
  let [lat, lng, index] = [0, 0, 0];

  function nextNumber(): number {
    let [value, shift, chunk] = [0, 0, 0];
    do {
      chunk = text.charCodeAt(index) - 63;
      index += 1;
      if (!(chunk >= 0 && chunk < 64)) return NaN;
      value |= (chunk & 0x1f) << shift;
      shift += 5;
    } while (chunk >= 0x20);
    return value & 1 ? ~(value >> 1) : value >> 1;
  }

  while (index < text.length) {
    lat += nextNumber();
    lng += nextNumber();
    if (Number.isNaN(lat + lng)) break;
    line.push({ lat: lat / 1e5, lng: lng / 1e5 });
  }
  return line;
}

function encodeNumber(value: number): string {
  let rest = value < 0 ? ~(value << 1) : value << 1;
  let text = '';
  while (rest >= 0x20) {
    text += String.fromCharCode((0x20 | (rest & 0x1f)) + 63);
    rest >>= 5;
  }
  return text + String.fromCharCode(rest + 63);
}

/** A road with soft bends through the given places, and a point about every `stepMeters`. */
export function roadThrough(anchors: readonly Point[], stepMeters: number): Point[] {
  const road = anchors.slice(0, 1);
  for (let index = 1; index < anchors.length; index += 1) {
    const [a, b] = [anchors[index - 1], anchors[index]];
    if (!a || !b) continue;
    const before = anchors[index - 2] ?? a;
    const after = anchors[index + 1] ?? b;
    const steps = max(1, Math.round(distanceMeters(a, b) / stepMeters));
    for (let step = 1; step <= steps; step += 1) {
      const t = step / steps;
      road.push({
        lat: bend(before.lat, a.lat, b.lat, after.lat, t),
        lng: bend(before.lng, a.lng, b.lng, after.lng, t),
      });
    }
  }
  return road;
}

/** A point of the Catmull-Rom curve from `a` to `b`. */
const bend = (before: number, a: number, b: number, after: number, t: number) =>
  0.5 *
  (2 * a +
    (b - before) * t +
    (2 * before - 5 * a + 4 * b - after) * t ** 2 +
    (3 * a - before - 3 * b + after) * t ** 3);
