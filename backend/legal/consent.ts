import { Type } from '@sinclair/typebox';

import { OneOf, Word } from '../http/schemas';

export const ConsentFields = Type.Object(
  {
    type: OneOf('DRIVER_TERMS', 'PASSENGER_TERMS'),
    version: Word,
    sha256: Word,
    accepted: Type.Literal(true),
  },
  { problem: 'Lee y acepta los términos y condiciones.' },
);
