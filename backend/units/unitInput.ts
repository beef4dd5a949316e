import { Type } from '@sinclair/typebox';

import { Latitude, Longitude, OneOf, OptionalNumber } from '../http/schemas';

export const Position = Type.Object({
  lat: Latitude,
  lng: Longitude,
  heading: OptionalNumber,
  speed: OptionalNumber,
  accuracy: OptionalNumber,
  capturedAt: Type.Optional(Type.String()),
});

export const IncidentReport = Type.Object({
  type: OneOf(
    'TRAFFIC',
    'ROAD_CLOSED',
    'ACCIDENT',
    'BREAKDOWN',
    'SECURITY',
    'ROUTE_SUSPENDED',
    'OTHER',
  ),
  severity: OneOf('HIGH', 'MEDIUM'),
  note: Type.Optional(Type.String({ maxLength: 500 })),
  lat: Type.Optional(Latitude),
  lng: Type.Optional(Longitude),
});
