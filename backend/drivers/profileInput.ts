import { Type } from '@sinclair/typebox';

import { Email, Name } from '../accounts/personalFields';

const Line = Type.String({ maxLength: 300 });

/** The fields as the driver typed them. Only the name and the e-mail address are required. */
export const DriverProfile = Type.Object({
  name: Name(2),
  email: Email,
  phone: Type.String({
    pattern: '^(\\s*|(\\D*\\d){7,15}\\D*)$',
    maxLength: 40,
    problem: 'Escribe un teléfono válido.',
  }),
  emergencyPhone: Line,
  city: Line,
  address: Line,
});
