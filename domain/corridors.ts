import type { Point } from './geometry';
import type { DriverUnit } from './units';
import type { Comfort, Direction, Iso, Polyline } from './values';

export interface Trayecto {
  id: string;
  code: string;
  origin: string;
  destination: string;
  name: string; // 'Origen → Destino', with exactly one arrow and spaces around it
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
  authorizedDirection: 'OUTBOUND' | 'RETURN'; // OUTBOUND is IDA, RETURN is VUELTA
  centerLat: number;
  centerLng: number;
  radiusMeters: number; // 350
  enabled: true;
  subtitle: string;
  recommendation: string;
  demand: 'LOW' | 'NORMAL' | 'HIGH';
  // Counters. Without the first three the driver's home says 'Demanda por verificar'.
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
  id: string; // the unit's; in a trial run it begins with 'demo-kelto-', and `code` with 'DEMO-'
  journeyId: string;
  code: string;
  plate: string;
  type: DriverUnit['type'];
  driverId: string; // the same id as among the favourite drivers
  driverName: string;
  status: 'ACTIVE'; // the app hides a vehicle with any other status
  signal: 'LIVE' | 'STALE';
  lastSeenAt: Iso;
  lat: number;
  lng: number;
  heading: number;
  speed: number | null; // unknown on some phones while they move
  routeId: string;
  routeCode: string;
  routeColor: string;
  route: { id: string; code: string; name: string; color: string };
  direction: Direction;
  activeSession: { direction: Direction };
  targetZoneId: string;
  toward: string;
  comfort: Comfort; // offered in this journey
  seatsAvailable: number; // 0 while the driver has marked the vehicle full
  availableSeats: number; // the same number
  occupancy: number;
  capacity: number;
  occupancyStatus: 'AVAILABLE' | 'MEDIUM' | 'FULL'; // MEDIUM: half full or more
  quickAvailable: boolean; // its driver can be asked, now or after the next stop
  /**
   * The whole direction. The `id` is that of its PublishedDirection or, in a trial run, the
   * `targetZoneId`.
   */
  quickPath: [{ id: string; polyline: Polyline; from: Point; to: Point }];
  // The next three come only when the call named the passenger's place.
  etaMinutes?: number;
  etaLabel?: string; // '4 min'
  distanceKm?: number;
}

export interface UnitArrival {
  id: string;
  code: string;
  driverName: string;
  toward: string;
  comfort: Comfort;
  seatsAvailable: number;
  canReceive: boolean;
  etaMinutes: number | null; // null when the vehicle can't come to the passenger's place
  roadDistanceMeters: number; // along the line, from the vehicle to where the passenger gets on
  lastSeenAt: Iso;
}

/** The walk to the line or, for a passenger who waits for their vehicle, to the meeting point. */
export interface CorridorAccess {
  outsideCorridor: boolean; // the place is more than 25 m away
  point: Point;
  walkingPolyline: Polyline;
  walkingDistanceMeters: number;
  straightDistanceMeters: number;
  walkingMinutes: number;
}
