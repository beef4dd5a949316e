import { randomBytes } from 'node:crypto';
import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';

import type { Account } from './accounts/account';
import type { Session } from './accounts/sessions';
import type { Phone } from './push/phones';
import { newWebPushKeys } from './push/webPushKeys';
import type { WebPushKeys } from './push/webPushKeys';

/**
 * What outlives the process, so that a restart signs nobody out: the keys, the people who registered
 * here, and who is signed in where. The town itself begins anew.
 */
export interface State {
  secret: string;
  webPushKeys: WebPushKeys;
  accounts: Account[];
  sessions: Session[];
  phones: Phone[];
}

export function readState(file: string | undefined): State {
  const fresh: State = {
    secret: randomBytes(32).toString('hex'),
    webPushKeys: newWebPushKeys(),
    accounts: [],
    sessions: [],
    phones: [],
  };
  const text = file && readIfThere(file);
  if (!text) return fresh;
  try {
    return { ...fresh, ...(JSON.parse(text) as State) };
  } catch {
    throw new Error(`${file} can't be read. Delete it to begin with new accounts and sessions.`);
  }
}

function readIfThere(file: string): string | undefined {
  try {
    return readFileSync(file, 'utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
    throw error;
  }
}

/**
 * Yields the function to call after every change. It writes before the change is answered: a phone
 * that got a new token must find it valid, whatever happens to the process.
 */
export function stateWriter(file: string | undefined, current: () => State): () => void {
  let isPlanned = false;
  const write = () => {
    isPlanned = false;
    if (!file) return;
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(`${file}.new`, JSON.stringify(current(), null, 1), { mode: 0o600 });
    renameSync(`${file}.new`, file);
  };
  return () => {
    if (!isPlanned) queueMicrotask(write);
    isPlanned = true;
  };
}
