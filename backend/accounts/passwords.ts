import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto';

import { Refusal } from '../refusal';
import type { Account } from './account';

const KEY_BYTES = 32;
/** Each takes a processor for a while, on which others wait for an answer. */
const AT_ONCE = 2;
const MOST_WAITING = 200;

export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16);
  return `${salt.toString('hex')}:${(await derive(password, salt)).toString('hex')}`;
}

export async function isPassword(password: string, hash: string): Promise<boolean> {
  const [salt = '', key = ''] = hash.split(':');
  const derived = await derive(password, Buffer.from(salt, 'hex'));
  return timingSafeEqual(derived, Buffer.from(key.padEnd(KEY_BYTES * 2, '0'), 'hex'));
}

/** Also says no when the password was changed while the answer was worked out. */
export async function knowsPassword(
  account: Pick<Account, 'passwordHash'>,
  password: string,
): Promise<boolean> {
  const { passwordHash } = account;
  return (await isPassword(password, passwordHash)) && account.passwordHash === passwordHash;
}

const waiting: (() => void)[] = [];
let running = 0;

async function derive(password: string, salt: Buffer): Promise<Buffer> {
  if (waiting.length >= MOST_WAITING) {
    throw new Refusal(503, 'Hay muchas personas entrando. Inténtalo nuevamente en unos segundos.');
  }
  if (running >= AT_ONCE) await new Promise<void>((resolve) => waiting.push(resolve));
  else running += 1;
  try {
    return await deriveNow(password, salt);
  } finally {
    const next = waiting.shift();
    // The turn goes on to who waits.
    if (next) next();
    else running -= 1;
  }
}

const deriveNow = (password: string, salt: Buffer) =>
  new Promise<Buffer>((resolve, reject) => {
    scrypt(password, salt, KEY_BYTES, (error, key) => (error ? reject(error) : resolve(key)));
  });
