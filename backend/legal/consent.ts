import { Type } from '@sinclair/typebox';

import { OneOf } from '../http/schemas';

export const ConsentFields = Type.Object(
  {
    type: OneOf('DRIVER_TERMS', 'PASSENGER_TERMS'),
    version: Type.String(),
    sha256: Type.String(),
    accepted: Type.Literal(true),
  },
  { problem: 'Lee y acepta los términos y condiciones.' },
);
