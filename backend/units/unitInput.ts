import { Type } from '@sinclair/typebox';

import { Latitude, Longitude, OptionalNumber } from '../http/schemas';

export const Position = Type.Object({
  lat: Latitude,
  lng: Longitude,
  heading: OptionalNumber,
  speed: OptionalNumber,
  accuracy: OptionalNumber,
  capturedAt: Type.Optional(Type.String()),
});

const INCIDENTS = [
  'TRAFFIC',
  'ROAD_CLOSED',
  'ACCIDENT',
  'BREAKDOWN',
  'SECURITY',
  'ROUTE_SUSPENDED',
  'OTHER',
] as const;

export const IncidentReport = Type.Object({
  type: Type.Union(INCIDENTS.map((type) => Type.Literal(type))),
  severity: Type.Union([Type.Literal('HIGH'), Type.Literal('MEDIUM')]),
  note: Type.Optional(Type.String({ maxLength: 500 })),
  lat: Type.Optional(Latitude),
  lng: Type.Optional(Longitude),
});
