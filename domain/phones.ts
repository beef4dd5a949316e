/**
 * A phone number as the dialler takes it, or "" if there is none. People also write "4141234567",
 * "58 414 1234567" or "+58 0414-1234567", and a call to one of these reaches nobody. Of two numbers,
 * as in "0414-1234567 / 0424-1234567", it is the first.
 */
export const dialled = (phone: string): string =>
  phone
    .replace(/[^+\d]/g, '')
    .replace(/^\+*$/, '')
    .replace(/^((\+|00)?580?|0)?([24]\d{9})[+\d]{7,}$/, '+58$3')
    .replace(/^((\+|00)?580?)?([24]\d{9})$/, '+58$3');
