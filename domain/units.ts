import type { Iso, Polyline } from './values';

/** What a driver can report from the road, in the order in which it is offered. */
export const INCIDENT_TYPES = [
  'TRAFFIC',
  'ROAD_CLOSED',
  'ACCIDENT',
  'BREAKDOWN',
  'SECURITY',
  'ROUTE_SUSPENDED',
  'OTHER',
] as const;
export type IncidentType = (typeof INCIDENT_TYPES)[number];

export interface DriverUnit {
  id: string;
  code: string;
  plate: string;
  type: 'CARRO_PUESTO' | 'BUSETA' | 'VAN' | 'AUTOBUS';
  status: 'ACTIVE' | 'PAUSED' | 'OFFLINE' | 'PENDING' | 'BLOCKED'; // at work with the first two
  capacity: number; // passenger seats
  occupancy: number; // seats of boarded passengers, or all during a private ride
  hasPassengers?: boolean; // aboard, or waiting for it
  hasAirConditioning: boolean;
  lat: number | null;
  lng: number | null; // null before the first position
  speed: number;
  heading: number;
  lastSeenAt: Iso | null;
  routeId: string;
  routeCode: string; // '' without a route
  route: {
    id: string;
    code: string;
    name: string;
    origin: string;
    destination: string;
    polyline: Polyline;
    color: string;
  } | null;
  activeSession?: { id: string; status: 'ACTIVE' | 'PAUSED'; startedAt: Iso }; // only while the unit is at work
}

export interface MotionStats {
  version: 1;
  trustedSamples: number; // with 0 the app shows no figures
  trackingSince?: Iso; // from the first trusted sample on
  completedLaps: number;
  completedLegs: number;
  totalMeters: number;
  routeMeters: number;
  authorizedDetourMeters: number;
  otherOffRouteMeters: number;
  unclassifiedMeters: number;
}
