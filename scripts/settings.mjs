import { randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';

import { ROOT } from './processes.mjs';

/** Loads the settings of this machine. Environment variables that exist already take precedence. */
export function loadSettings() {
  const file = path.join(ROOT, '.env');
  if (existsSync(file)) process.loadEnvFile(file);
}

/**
 * Loads the settings for tests. They run the app with its default settings, whatever this machine
 * uses for its own builds.
 */
export function loadTestSettings() {
  loadSettings();
  for (const name of Object.keys(process.env)) {
    if (name.startsWith('EXPO_PUBLIC_')) delete process.env[name];
  }
}

/** Whether the town can only be reached from this machine, so that nobody depends on it. */
export function isDesk({ DATABASE_URL, HOST, PUBLIC_ORIGIN } = process.env) {
  const isLocal = !HOST || /^(localhost|127(\.\d+){3}|::1)$/.test(HOST);
  return !DATABASE_URL && !PUBLIC_ORIGIN && isLocal;
}

/**
 * The settings of a developer's own service. On a service for real people, the password, the
 * developer's calls and the simulation would let strangers in or mislead users. So there, each is
 * off unless it is set explicitly.
 */
export function localServiceSettings() {
  const { PORT, SEED_PASSWORD, DEV_LEVERS, SIM, WEB_PUSH } = process.env;
  const own = isDesk()
    ? // The simulated browsers get their notifications without the internet.
      { password: 'kelto-demo', isOn: 'on', webPush: 'off' }
    : { password: '', isOn: 'off', webPush: 'on' };
  return {
    PORT: portFrom(PORT || '4000'),
    SEED_PASSWORD: SEED_PASSWORD || own.password,
    DEV_LEVERS: DEV_LEVERS || own.isOn,
    SIM: SIM || own.isOn,
    WEB_PUSH: WEB_PUSH || own.webPush,
    DESK: own.isOn,
    DESK_KEY: deskKey(),
  };
}

/** Checks the port before the commands use it. The service checks it only when it starts. */
function portFrom(text) {
  const port = Number(text);
  if (Number.isInteger(port) && port >= 1 && port <= 65535) return `${port}`;
  throw new Error(`PORT must be a whole number from 1 to 65535, not "${text}".`);
}

/**
 * The key that lets the pages of the simulated phones use the developer's calls. It is saved, so
 * that an open page still works after a restart.
 */
function deskKey() {
  const file = path.join(ROOT, '.kelto/desk-key');
  if (!existsSync(file)) {
    mkdirSync(path.dirname(file), { recursive: true });
    writeFileSync(file, randomBytes(16).toString('hex'), { mode: 0o600 });
  }
  return readFileSync(file, 'utf8');
}
