import { Type } from '@sinclair/typebox';

export const ConsentFields = Type.Object(
  {
    type: Type.Union([Type.Literal('DRIVER_TERMS'), Type.Literal('PASSENGER_TERMS')]),
    version: Type.String(),
    sha256: Type.String(),
    accepted: Type.Literal(true),
  },
  { problem: 'Lee y acepta los términos y condiciones.' },
);
