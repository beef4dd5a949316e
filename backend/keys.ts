import { randomBytes } from 'node:crypto';

import { newWebPushKeys } from './push/webPushKeys';
import type { WebPushKeys } from './push/webPushKeys';
import type { Journal } from './store/journal';
import { Records } from './store/records';

/** The keys that must survive a restart. Otherwise, every session and subscription would end. */
export interface Keys {
  readonly id: 'keys';
  /**
   * Signs the access and refresh tokens, unless JWT_SECRET is set. Also needed to recognise the
   * details of invited people (`Invitees`), and the addresses of documents (`DocumentAddresses`).
   */
  readonly secret: string;
  readonly webPush: WebPushKeys;
  /** The hash of the demo accounts' password; "" before the service's first start. */
  readonly seedPasswordHash: string;
}

const NEW_KEYS: Omit<Keys, 'id' | 'secret' | 'webPush'> = { seedPasswordHash: '' };

export function serviceKeys(journal: Journal) {
  const records = new Records<Keys>('keys', journal, NEW_KEYS);
  const keys =
    records.get('keys') ??
    records.add({
      ...NEW_KEYS,
      id: 'keys',
      secret: randomBytes(32).toString('hex'),
      webPush: newWebPushKeys(),
    });
  return {
    current: () => keys,
    update: (changes: Partial<Omit<Keys, 'id'>>) => records.update(keys, changes),
  };
}
