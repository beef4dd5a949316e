import { type Coordinates, placeOf } from '@/domain/coordinates';
import type { JourneyCandidate } from '@/domain/journeys';
import type { OperationStop } from '@/driver/journey/readJourney';
import { validDriverPoint } from '@/driver/maps/geometry';

export interface MapPin {
  id: string;
  position: Coordinates;
  title: string;
  snippet: string;
}

export interface StopNotice {
  id: string;
  lat: number;
  lng: number;
  label: string;
}

type PinStop = Pick<OperationStop, 'id' | 'type' | 'status' | 'label' | 'lat' | 'lng'>;
type PinCandidate = Pick<JourneyCandidate, 'requestId' | 'pickup' | 'pickupEtaMinutes'>;

const MOST_CANDIDATES = 12;
const CANDIDATE = 'kelto-candidate:';

const isOpen = ({ status }: Pick<PinStop, 'status'>) =>
  !status || status === 'PENDING' || status === 'ARRIVED';

export const firstOpenStop = <Stop extends Pick<PinStop, 'status'>>(stops: readonly Stop[]) =>
  stops.find(isOpen) ?? null;

/** The candidates that can be picked up soonest. Those without an estimate come last. */
export function nearestCandidates<Candidate extends PinCandidate>(
  candidates: readonly Candidate[],
  manualFull: boolean,
): Candidate[] {
  if (manualFull) return [];
  const eta = ({ pickupEtaMinutes }: Candidate) =>
    pickupEtaMinutes == null ? Infinity : Number(pickupEtaMinutes);
  return candidates
    .filter(({ requestId, pickup }) => requestId && pickup && validDriverPoint(placeOf(pickup)))
    .sort((a, b) => (eta(a) === eta(b) ? 0 : eta(a) - eta(b)))
    .slice(0, MOST_CANDIDATES);
}

interface Shown {
  candidates: readonly PinCandidate[];
  stops: readonly PinStop[];
  stopNotices: readonly StopNotice[];
  manualFull: boolean;
}

export function mapPins({ candidates, stops, stopNotices, manualFull }: Shown): MapPin[] {
  const next = firstOpenStop(stops);
  return [
    ...nearestCandidates(candidates, manualFull).map(({ requestId, pickup }) => ({
      id: CANDIDATE + requestId,
      position: placeOf(pickup),
      title: 'Pasajero compatible',
      snippet: pickup.label || 'Punto de recogida',
    })),
    ...(next ? [next] : []).map((stop) => ({
      id: `kelto-real-stop:${stop.id}`,
      position: placeOf(stop),
      title: stop.type === 'PICKUP' ? 'Punto de recogida' : 'Punto de bajada',
      snippet: stop.label || 'Parada confirmada',
    })),
    ...stopNotices.map((notice) => ({
      id: `kelto-stop-notice:${notice.id}`,
      position: placeOf(notice),
      title: 'Parada solicitada',
      snippet: notice.label,
    })),
  ].filter(({ position }) => validDriverPoint(position));
}

const placeKey = ({ latitude, longitude }: Coordinates) =>
  `${latitude.toFixed(6)},${longitude.toFixed(6)}`;

/** Changes only when the pins on the map have to change. */
export const pinsKey = (pins: readonly MapPin[]) =>
  pins.map(({ id, position, snippet }) => `${id}:${placeKey(position)}:${snippet}`).join('|');

/** The passenger's request that a pin stands for, or null for other pins. */
export const requestOfPin = (id: unknown): string | null =>
  typeof id === 'string' && id.startsWith(CANDIDATE) ? id.slice(CANDIDATE.length) : null;

const MOST_POINTS = 1000;

/** The official line, with no more points than the navigator's map can draw well. */
export function sdkPolylinePoints(corridor: readonly Coordinates[]): Coordinates[] {
  const points = corridor.filter(validDriverPoint);
  if (points.length <= MOST_POINTS) return points;
  const step = Math.ceil((points.length - 1) / (MOST_POINTS - 1));
  return points.filter((_, index) => index % step === 0 || index === points.length - 1);
}

export const geometryKey = (points: readonly Coordinates[]) => points.map(placeKey).join(';');
