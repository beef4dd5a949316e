/** Rules that sign-in, registration and recovery share. */

export const SAMPLE_EMAIL = 'nombre@correo.com';
export const PASSWORD_LENGTH = 6;

/** The e-mail address as the service writes it: trimmed and in lower case. */
export const cleanEmail = (typed: string): string => typed.trim().toLowerCase();

export const isEmail = (email: string): boolean => /^\S+@\S+\.\S+$/.test(email);

/** The digits of a code from an e-mail, even if it was pasted with spaces. */
export const codeDigits = (typed: string): string => typed.replace(/\D/g, '').slice(0, 6);

export const codeError = (code: string): string | undefined =>
  /^\d{6}$/.test(code) ? undefined : 'El código debe tener seis dígitos.';
