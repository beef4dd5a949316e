import { Type } from '@sinclair/typebox';
import type { Static } from '@sinclair/typebox';

import { LICENSE_GRADES, VENEZUELA_BANKS } from '@/domain/driverApplication';
import type { DocumentKind } from '@/domain/drivers';

import { OneOf, Text } from '../http/schemas';
import { ConsentFields } from '../legal/consent';

const Line = (least: number, problem: string) => Text(least, 300, problem);
const Optional = Type.Optional(Type.String({ maxLength: 300 }));
const Day = (problem: string) => Type.String({ pattern: '^\\d{4}-\\d{2}-\\d{2}$', problem });

const Photo = Type.Object({
  imageBase64: Type.String({ maxLength: 2_750_000, problem: 'La foto es demasiado grande.' }),
  mimeType: Type.Literal('image/jpeg'),
});
const NewPhoto = Type.Optional(Photo);
const Photos = Type.Object({
  PROFILE_PHOTO: NewPhoto,
  LICENSE_FRONT: NewPhoto,
  LICENSE_BACK: NewPhoto,
  VEHICLE_FRONT: NewPhoto,
  VEHICLE_SIDE: NewPhoto,
  VEHICLE_BACK: NewPhoto,
  VEHICLE_PLATE: NewPhoto,
} satisfies Record<DocumentKind, typeof NewPhoto>);

export const ApplicationInput = Type.Object({
  /** If it is missing or belongs to an older version, the app has to show the terms again. */
  legalConsent: Type.Optional(ConsentFields),
  personal: Type.Object({
    documentId: Line(5, 'Ingresa tu documento de identidad.'),
    birthDate: Day('Elige tu fecha de nacimiento en el calendario.'),
    state: Line(1, 'Selecciona un estado de la lista.'),
    city: Line(2, 'Selecciona o escribe tu ciudad.'),
    address: Line(6, 'Indica tu dirección de residencia.'),
    emergencyPhone: Optional,
  }),
  license: Type.Object({
    number: Optional,
    type: Type.Union(
      LICENSE_GRADES.map(({ value }) => Type.Literal(value)),
      { problem: 'Selecciona el grado de licencia.' },
    ),
    expiresAt: Day('Elige el vencimiento de tu licencia en el calendario.'),
  }),
  vehicle: Type.Object({
    make: Line(1, 'Completa marca, modelo y color.'),
    model: Line(1, 'Completa marca, modelo y color.'),
    year: Type.Integer({ minimum: 1980, maximum: 2100, problem: 'Indica un año válido.' }),
    color: Line(1, 'Completa marca, modelo y color.'),
    plate: Line(2, 'Ingresa la placa.'),
    capacity: Type.Integer({ minimum: 1, maximum: 8 }),
    hasAirConditioning: Type.Boolean(),
  }),
  payout: Type.Object({
    bankCode: OneOf(...VENEZUELA_BANKS.map(({ code }) => code)),
    phone: Optional,
    documentId: Optional,
    holderName: Optional,
  }),
  /** Only photos that are new. */
  documents: Photos,
});
export type ApplicationInput = Static<typeof ApplicationInput>;
