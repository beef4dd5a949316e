import type { LegalConsent } from '@/core/ui/legalDocument';

import { cleanEmail, isEmail, PASSWORD_LENGTH } from './formRules';

/** What a new passenger tells, as typed. The field names are the service's. */
export interface Registration {
  name: string;
  email: string;
  phone: string;
  password: string;
  city: string;
  referralCode: string;
}

export const EMPTY_REGISTRATION: Registration = {
  name: '',
  email: '',
  phone: '',
  password: '',
  city: '',
  referralCode: '',
};

export type ErrorField =
  | 'name'
  | 'email'
  | 'phone'
  | 'password'
  | 'confirmPassword'
  | 'city'
  | 'code';
export type RegistrationErrors = Partial<Record<ErrorField, string>>;

export const LONGEST_CITY = 80;

export function registrationErrors(form: Registration, repeated: string): RegistrationErrors {
  const cityLength = form.city.trim().length;
  const rules: [ErrorField, boolean, string][] = [
    ['name', form.name.trim().length >= 3, 'Escribe tu nombre completo.'],
    ['email', isEmail(cleanEmail(form.email)), 'Escribe un correo válido para recibir el código.'],
    ['phone', form.phone.replace(/\D/g, '').length >= 7, 'Escribe un número de teléfono válido.'],
    [
      'password',
      form.password.length >= PASSWORD_LENGTH,
      'La contraseña debe tener al menos 6 caracteres.',
    ],
    ['confirmPassword', repeated === form.password, 'Las contraseñas no coinciden.'],
    ['city', cityLength >= 2 && cityLength <= LONGEST_CITY, 'Selecciona o escribe tu ciudad.'],
  ];
  return Object.fromEntries(
    rules.filter(([, isGood]) => !isGood).map(([field, , text]) => [field, text]),
  );
}

export const invitationCode = (typed: string): string =>
  typed.toUpperCase().replace(/[^A-Z0-9]/g, '');

export const registrationBody = (form: Registration, legalConsent: LegalConsent) => ({
  ...form,
  name: form.name.trim(),
  email: cleanEmail(form.email),
  phone: form.phone.trim(),
  legalConsent,
});
