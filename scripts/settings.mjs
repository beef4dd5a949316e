import { existsSync } from 'node:fs';
import path from 'node:path';

import { ROOT } from './processes.mjs';

/** Settings of this machine. What the environment already says wins over the file. */
export function loadSettings() {
  const file = path.join(ROOT, '.env');
  if (existsSync(file)) process.loadEnvFile(file);
}

/** Tests try the app as everybody has it, whatever this machine's builds are told. */
export function loadTestSettings() {
  loadSettings();
  for (const name of Object.keys(process.env)) {
    if (name.startsWith('EXPO_PUBLIC_')) delete process.env[name];
  }
}

/** What a developer's own service needs and a real one must be given. */
export function localServiceSettings() {
  return {
    PORT: process.env.PORT || '4000',
    SEED_PASSWORD: process.env.SEED_PASSWORD || 'kelto-demo',
    DEV_LEVERS: process.env.DEV_LEVERS || 'on',
    SIM: process.env.SIM || 'on',
  };
}
