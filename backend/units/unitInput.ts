import { Type } from '@sinclair/typebox';

import { INCIDENT_TYPES } from '@/domain/units';

import { Latitude, Longitude, OneOf, OptionalNumber, Word } from '../http/schemas';

export const Position = Type.Object({
  lat: Latitude,
  lng: Longitude,
  heading: OptionalNumber,
  speed: OptionalNumber,
  accuracy: OptionalNumber,
  capturedAt: Type.Optional(Word),
});

export const IncidentReport = Type.Object({
  type: OneOf(...INCIDENT_TYPES),
  severity: OneOf('HIGH', 'MEDIUM'),
  note: Type.Optional(Type.String({ maxLength: 500 })),
  lat: Type.Optional(Latitude),
  lng: Type.Optional(Longitude),
});
