import type { Static, TSchema } from '@sinclair/typebox';
import { Type } from '@sinclair/typebox';

import { ARRIVAL_MODES, PICKUP_MODES } from '@/domain/rides';
import type { QuoteQuestion } from '@/domain/rides';
import { COMFORTS } from '@/domain/values';

import { Id, Latitude, Longitude, OneOf, Text, Word } from '../http/schemas';

/** From where to where a passenger wants to ride, and how. */
export const QuoteRequest = Type.Object({
  originLat: Latitude,
  originLng: Longitude,
  originLabel: Text(1, 300),
  destinationLat: Type.Optional(Latitude),
  destinationLng: Type.Optional(Longitude),
  destinationLabel: Type.Optional(Type.String({ maxLength: 300 })),
  partySize: Type.Integer({ minimum: 1, maximum: 4 }),
  exclusiveRide: Type.Optional(Type.Boolean()),
  comfortPreference: Type.Optional(OneOf(...COMFORTS, 'ANY')),
  arrivalMode: Type.Optional(OneOf(...ARRIVAL_MODES)),
  pickupMode: Type.Optional(OneOf(...PICKUP_MODES)),
  flexibleDropoff: Type.Optional(Type.Boolean()),
  quickUnitId: Type.Optional(Id),
  quickJourneyId: Type.Optional(Id),
  quickTargetZoneId: Type.Optional(Id),
  automaticRouteId: Type.Optional(Id),
  automaticTargetZoneId: Type.Optional(Id),
  automaticExcludeUnitId: Type.Optional(Type.String({ maxLength: 100 })),
  demoRunId: Type.Optional(Word),
} satisfies Record<Exclude<keyof QuoteQuestion, 'city'>, TSchema>);
export type QuoteRequest = Static<typeof QuoteRequest>;

/** Whether the passenger has chosen a vehicle. */
export const isAimed = ({ quickUnitId }: QuoteRequest) => quickUnitId !== undefined;
/** Whether the passenger wants the first suitable vehicle. */
export const isAutomatic = ({ automaticRouteId }: QuoteRequest) => automaticRouteId !== undefined;
