import { randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';

import { ROOT } from './processes.mjs';

/** Settings of this machine. What the environment already says wins over the file. */
export function loadSettings() {
  const file = path.join(ROOT, '.env');
  if (existsSync(file)) process.loadEnvFile(file);
}

/** Tests run the app with its default settings, whatever this machine sets for its own builds. */
export function loadTestSettings() {
  loadSettings();
  for (const name of Object.keys(process.env)) {
    if (name.startsWith('EXPO_PUBLIC_')) delete process.env[name];
  }
}

/** Whether the town can be reached from this machine alone, so that nobody depends on it. */
export function isDesk({ DATABASE_URL, HOST } = process.env) {
  return !DATABASE_URL && (!HOST || /^(localhost|127(\.\d+){3}|::1)$/.test(HOST));
}

/**
 * What a developer's own service needs. On a service for real people the password, the levers and the simulation
 * would let strangers in or mislead them, so there each is off unless it is set expressly.
 */
export function localServiceSettings() {
  const { PORT, SEED_PASSWORD, DEV_LEVERS, SIM } = process.env;
  const own = isDesk() ? { password: 'kelto-demo', isOn: 'on' } : { password: '', isOn: 'off' };
  return {
    PORT: PORT || '4000',
    SEED_PASSWORD: SEED_PASSWORD || own.password,
    DEV_LEVERS: DEV_LEVERS || own.isOn,
    SIM: SIM || own.isOn,
    DESK: own.isOn,
    DESK_KEY: deskKey(),
  };
}

/** Lets the pages of the desk pull the levers. Kept, so that an open page still may after a new start. */
function deskKey() {
  const file = path.join(ROOT, '.kelto/desk-key');
  if (!existsSync(file)) {
    mkdirSync(path.dirname(file), { recursive: true });
    writeFileSync(file, randomBytes(16).toString('hex'), { mode: 0o600 });
  }
  return readFileSync(file, 'utf8');
}
