import type { CameraPosition } from '@/device/map/types';

type Loose = number | string;

/** A point whose coordinates may be text, as in old records. */
export interface LoosePoint {
  latitude: Loose;
  longitude: Loose;
}

export interface LooseRegion extends LoosePoint {
  latitudeDelta?: number;
  longitudeDelta?: number;
}

const USUAL_SPAN = 0.02;
const LEAST_SPAN = 0.0008;

const isNumber = (value: unknown) =>
  value !== null && value !== undefined && value !== '' && Number.isFinite(Number(value));

export const validCoordinate = (point: Partial<LoosePoint> | null | undefined): boolean =>
  isNumber(point?.latitude) && isNumber(point?.longitude);

export const toCoordinate = ({ latitude, longitude }: LoosePoint) => ({
  latitude: Number(latitude),
  longitude: Number(longitude),
});

/** The zoom level at which the map shows this many degrees. */
export function zoomFromDelta(span: number | undefined): number {
  const degrees = Math.max(LEAST_SPAN, span || USUAL_SPAN);
  return Math.min(20, Math.max(8, Math.round(Math.log2(360 / degrees)) - 1));
}

export function cameraOf(region: LooseRegion | undefined): CameraPosition | undefined {
  if (!region || !validCoordinate(region)) return undefined;
  const { latitudeDelta, longitudeDelta } = region;
  const high = latitudeDelta || USUAL_SPAN;
  return {
    target: toCoordinate(region),
    zoom: zoomFromDelta(Math.max(high, longitudeDelta || high)),
    bearing: 0,
    tilt: 0,
  };
}

const BLUE = 0xff2563eb;

/**
 * Reads a colour like "#2563EB", or with the alpha first: "#802563EB". Anything else becomes blue.
 */
export function argbFromHex(color: string | undefined): number {
  const digits = (color || '').replace('#', '').trim();
  if (/^[0-9a-f]{6}$/i.test(digits)) return Number.parseInt(`ff${digits}`, 16);
  return /^[0-9a-f]{8}$/i.test(digits) ? Number.parseInt(digits, 16) : BLUE;
}
