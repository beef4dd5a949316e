import type { Problems } from '@/core/forms/form';
import type { LegalConsent } from '@/domain/legal';

import { cleanEmail, isEmail, PASSWORD_LENGTH } from './formRules';

/** The data as typed, with the service's field names. */
export interface Registration {
  name: string;
  email: string;
  phone: string;
  password: string;
  city: string;
  referralCode: string;
}

/** The form asks for the password twice. */
export interface RegistrationForm extends Registration {
  confirmPassword: string;
}

/** The fields are in the same order as on the screen. */
export const EMPTY_REGISTRATION: RegistrationForm = {
  name: '',
  email: '',
  phone: '',
  city: '',
  referralCode: '',
  password: '',
  confirmPassword: '',
};

export const LONGEST_CITY = 80;

export function registrationErrors(form: RegistrationForm): Problems<RegistrationForm> {
  const cityLength = form.city.trim().length;
  const rules: [keyof RegistrationForm, boolean, string][] = [
    ['name', form.name.trim().length >= 3, 'Escribe tu nombre completo.'],
    ['email', isEmail(cleanEmail(form.email)), 'Escribe un correo válido para recibir el código.'],
    ['phone', form.phone.replace(/\D/g, '').length >= 7, 'Escribe un número de teléfono válido.'],
    ['city', cityLength >= 2 && cityLength <= LONGEST_CITY, 'Selecciona o escribe tu ciudad.'],
    [
      'password',
      form.password.length >= PASSWORD_LENGTH,
      'La contraseña debe tener al menos 6 caracteres.',
    ],
    ['confirmPassword', form.confirmPassword === form.password, 'Las contraseñas no coinciden.'],
  ];
  return Object.fromEntries(
    rules.filter(([, isGood]) => !isGood).map(([field, , text]) => [field, text]),
  );
}

export const invitationCode = (typed: string): string =>
  typed.toUpperCase().replace(/[^A-Z0-9]/g, '');

export function registrationBody(form: RegistrationForm, legalConsent: LegalConsent) {
  const { password, city, referralCode } = form;
  return {
    name: form.name.trim(),
    email: cleanEmail(form.email),
    phone: form.phone.trim(),
    password,
    city,
    referralCode,
    legalConsent,
  };
}
