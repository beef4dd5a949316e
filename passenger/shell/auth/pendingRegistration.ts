import { PENDING_REGISTRATION_KEY } from '@/core/storage/keys';
import { storage } from '@/core/storage/secureItems';

import { cleanEmail } from './formRules';
import type { Registration } from './registrationRules';

/**
 * A registration whose code was sent but not yet entered. It is stored, so that a passenger who
 * leaves the app to read the e-mail can continue. The password is never stored.
 */
export type PendingRegistration = Omit<Registration, 'password'> & {
  /**
   * A secret of this phone. With it, the same code works a second time if the first answer was
   * lost.
   */
  key?: string;
};

const part = () => Math.random().toString(36).slice(2);
export const newRegistrationKey = () => part() + part() + part();

/** How long a code is valid. */
const LIFE_MS = 30 * 60_000;

export async function keepPendingRegistration(form: PendingRegistration): Promise<void> {
  const { name, email, phone, city, referralCode, key } = form;
  const pending = {
    name: name.trim(),
    email: cleanEmail(email),
    phone: phone.trim(),
    city,
    referralCode,
    key,
    createdAt: Date.now(),
  };
  await storage.setItemAsync(PENDING_REGISTRATION_KEY, JSON.stringify(pending));
}

/** Never throws. A record that couldn't be deleted expires by itself. */
export const forgetPendingRegistration = (): Promise<void> =>
  storage.deleteItemAsync(PENDING_REGISTRATION_KEY).catch(() => undefined);

export async function readPendingRegistration(): Promise<PendingRegistration | null> {
  const text = await storage.getItemAsync(PENDING_REGISTRATION_KEY).catch(() => null);
  if (!text) return null;
  const stored = parse(text);
  if (!stored) {
    await forgetPendingRegistration();
    return null;
  }
  const { name, email, phone, city = '', referralCode = '', key, createdAt } = stored;
  if (!name || !email || !phone) return null;
  const pending = { name, email, phone, city, referralCode, key };
  const age = createdAt ? Date.now() - createdAt : -1;
  if (age > LIFE_MS) {
    await forgetPendingRegistration();
    return null;
  }
  // The time is missing, or the phone's clock has been set back. Count from now on. Otherwise, the
  // app would open the registration at every start.
  if (age < 0) await keepPendingRegistration(pending).catch(() => undefined);
  return pending;
}

function parse(text: string): (Partial<PendingRegistration> & { createdAt?: number }) | null {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}
