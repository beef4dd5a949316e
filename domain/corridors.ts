import type { Point } from './geometry';
import type { DriverUnit } from './units';
import type { Comfort, Direction, Iso, Polyline } from './values';

export interface Trayecto {
  id: string;
  code: string;
  origin: string;
  destination: string;
  name: string; // 'Origen → Destino': exactly one arrow between blanks
  color: string; // '#' and six hex digits
  polyline: Polyline;
  distanceKm: number;
}

/** One direction; exactly one OUTBOUND and one RETURN for each trayecto. */
export interface WorkZone {
  id: string;
  code: string;
  city: string;
  name: string; // the place that it leads to
  corridorId: string;
  corridor: { id: string; name: string }; // shared by both directions
  authorizedRouteId: string;
  authorizedDirection: 'OUTBOUND' | 'RETURN'; // IDA, VUELTA
  centerLat: number;
  centerLng: number;
  radiusMeters: number; // 350
  enabled: true;
  subtitle: string;
  recommendation: string;
  demand: 'LOW' | 'NORMAL' | 'HIGH';
  // counters; without the first three the home reads 'Demanda por verificar'
  waitingSeats: number;
  interestSeats: number;
  availableSeatsNeeded: number;
  requestCount: number;
  interestRequests: number;
  activeVehicles: number;
  availableSeats: number;
  vehiclesNeeded: number;
  averageVehicleCapacity: number;
  priorityScore: number;
  forecastSeats: number;
  demandSeats: number;
  recentRequests: number;
}

export interface PublishedRoute extends Trayecto {
  durationMinutes: number;
  activeUnits: number;
  operationalEnabled: boolean; // false: 'Próximamente en operación'
  sectors: string[];
  stops: {
    id: string;
    name: string;
    lat: number;
    lng: number;
    address: string;
    etaMinutes: number;
  }[]; // in route order, minutes from its start
  directions: [PublishedDirection, PublishedDirection]; // IDA first
  units?: TrackedUnit[];
  alerts?: ServiceAlert[]; // GET /client/routes/{id} only
}

export interface PublishedDirection {
  id: string;
  direction: Direction;
  targetZoneId: string;
  toward: string;
  polyline: Polyline; // in driving order
  fareUsdCents: number; // one seat
  distanceMeters: number;
  durationSeconds: number;
}

export interface ServiceAlert {
  id: string;
  type: 'DANGER' | 'WARNING' | 'SUCCESS' | 'INFO';
  title: string;
  message: string;
  target: 'ROUTE' | 'UNIT';
}

/** A vehicle as passengers see it. */
export interface TrackedUnit {
  id: string; // of the unit; only a demo run's begins 'demo-kelto-', its code 'DEMO-'
  journeyId: string;
  code: string;
  plate: string;
  type: DriverUnit['type'];
  driverId: string;
  driverName: string; // driverId: id among the favourite drivers
  status: 'ACTIVE'; // anything else hides it
  signal: 'LIVE' | 'STALE';
  lastSeenAt: Iso;
  lat: number;
  lng: number;
  heading: number;
  speed: number;
  routeId: string;
  routeCode: string;
  routeColor: string;
  route: { id: string; code: string; name: string; color: string };
  direction: Direction;
  activeSession: { direction: Direction };
  targetZoneId: string;
  toward: string;
  comfort: Comfort; // offered in this journey
  seatsAvailable: number;
  availableSeats: number; // equal; 0 while marked full
  occupancy: number;
  capacity: number;
  occupancyStatus: 'AVAILABLE' | 'MEDIUM' | 'FULL'; // MEDIUM from half, FULL without a free seat
  quickAvailable: boolean; // it could be offered a ride now
  quickPath: [{ id: string; polyline: Polyline; from: Point; to: Point }]; // the whole direction, `id` = PublishedDirection.id
  etaMinutes?: number;
  etaLabel?: string;
  distanceKm?: number; // when the call named the passenger's point. '4 min'
}

export interface UnitArrival {
  id: string;
  code: string;
  driverName: string;
  toward: string;
  comfort: Comfort;
  seatsAvailable: number;
  canReceive: boolean;
  etaMinutes: number | null; // null: it can't come to this point
  roadDistanceMeters: number; // along the direction's line, between unit and access point
  lastSeenAt: Iso; // as in TrackedUnit
}

export interface CorridorAccess {
  outsideCorridor: boolean; // over 25 m off the line
  point: Point;
  walkingPolyline: Polyline;
  walkingDistanceMeters: number;
  straightDistanceMeters: number;
  walkingMinutes: number;
}
