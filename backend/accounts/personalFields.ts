import { Type } from '@sinclair/typebox';

import { Text } from '../http/schemas';
import { badInput } from '../refusal';

export const Name = (least: number) => Text(least, 120, 'Escribe tu nombre completo.');
export const Email = Type.String({
  pattern: '^\\s*[^\\s@]+@[^\\s@]+\\.[^\\s@]+\\s*$',
  maxLength: 200,
  problem: 'Escribe un correo válido.',
});
export const Phone = Type.String({
  // No letters and no "@", or the sign-in would take it for something else.
  pattern: '^[\\s()+./-]*(\\d[\\s()+./-]*){7,15}$',
  maxLength: 40,
  problem: 'Escribe un teléfono válido.',
});
export const Password = (least: number) =>
  Type.String({
    minLength: least,
    maxLength: 200,
    problem: `La contraseña debe tener al menos ${least} caracteres.`,
  });

/** "V-12.345.678" and "12345678" are the same document. */
export const documentNumber = (text: string) => text.replace(/\D/g, '').replace(/^0+/, '');

export const cleanEmail = (email: string) => email.trim().toLowerCase();

/**
 * Returns the date as "YYYY-MM-DD". Refuses days that don't exist, such as 30 February, since forms
 * may send them.
 */
export function dayOf(text: string, problem: string): string {
  if (!text) return '';
  const date = new Date(text);
  const day = text.slice(0, 10);
  if (!Number.isNaN(date.getTime()) && date.toISOString().startsWith(day)) return day;
  throw badInput(problem);
}
