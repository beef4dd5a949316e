import { randomBytes } from 'node:crypto';

import { FIRST_RATE } from './ledger/money';

export interface Settings {
  port: number;
  /** The address that the service listens on. By default, other machines can't reach it. */
  host: string;
  /** Signs the access and refresh tokens. Without it, the service creates a key and saves it. */
  jwtSecret?: string;
  /** The password of all demo accounts. */
  seedPassword?: string;
  accessTokenSeconds: number;
  devLevers: boolean;
  /**
   * The key that a page must send to use the developer's calls, since a call from a proxy looks
   * like one from this machine. Only a service inside a test has none.
   */
  deskKey?: string;
  /** Whether only this machine can reach the town. Every page that is opened then gets the key. */
  isDesk: boolean;
  /**
   * The address that phones use if the service is behind a proxy. Without it, each request's own
   * host counts.
   */
  publicOrigin?: string;
  /** Whether browsers get push notifications, for which the service needs the internet. */
  webPush: boolean;
  /**
   * Whether the town is simulated: vehicles drive, people request rides, the bank and the staff
   * answer.
   */
  sim: boolean;
  /** How many times faster the simulated vehicles drive, and people, bank and staff act. */
  simSpeed: number;
  simVehicles: number;
  /** Bolívares for a dollar. */
  exchangeRate: number;
  /**
   * A surcharge on all of today's rides. It doesn't depend on the hour, since a price could then
   * change before the booking.
   */
  timeSurcharge?: 'NIGHT' | 'HOLIDAY';
  /** Where the town is saved. Without it, everything is lost on a restart. */
  database?: Database;
  /** Whether to start with the demo accounts and delete what was saved. */
  isFresh: boolean;
}

/**
 * A PostgreSQL server or, without a `url`, one that runs inside the service and keeps its files in
 * `folder`.
 */
export interface Database {
  url?: string;
  folder: string;
}

export const DEFAULT_SETTINGS: Settings = {
  port: 4000,
  host: '127.0.0.1',
  accessTokenSeconds: 15 * 60,
  devLevers: false,
  isDesk: false,
  webPush: false,
  sim: false,
  simSpeed: 1,
  simVehicles: 18,
  exchangeRate: FIRST_RATE,
  isFresh: false,
};

type Environment = Record<string, string | undefined>;

/**
 * Reads the settings from the environment. Throws an error with one clear sentence if a value is
 * invalid.
 */
export function settingsFrom(env: Environment): Settings {
  return {
    port: wholeNumber(env, 'PORT', DEFAULT_SETTINGS.port, 0, 65535),
    host: env.HOST || DEFAULT_SETTINGS.host,
    jwtSecret: env.JWT_SECRET || undefined,
    seedPassword: env.SEED_PASSWORD || undefined,
    accessTokenSeconds: wholeNumber(
      env,
      'ACCESS_TOKEN_SECONDS',
      DEFAULT_SETTINGS.accessTokenSeconds,
      1,
      86_400,
    ),
    devLevers: onOrOff(env, 'DEV_LEVERS', DEFAULT_SETTINGS.devLevers),
    deskKey: env.DESK_KEY || randomBytes(16).toString('hex'),
    isDesk: onOrOff(env, 'DESK', DEFAULT_SETTINGS.isDesk),
    publicOrigin: origin(env, 'PUBLIC_ORIGIN'),
    webPush: onOrOff(env, 'WEB_PUSH', DEFAULT_SETTINGS.webPush),
    sim: onOrOff(env, 'SIM', DEFAULT_SETTINGS.sim),
    simSpeed: wholeNumber(env, 'SIM_SPEED', DEFAULT_SETTINGS.simSpeed, 1, 4),
    simVehicles: wholeNumber(env, 'SIM_VEHICLES', DEFAULT_SETTINGS.simVehicles, 0, 200),
    exchangeRate: rate(env, 'EXCHANGE_RATE', DEFAULT_SETTINGS.exchangeRate),
    timeSurcharge: timeSurcharge(env),
    database: { url: env.DATABASE_URL || undefined, folder: env.DATA_FOLDER || '.kelto/data' },
    isFresh: onOrOff(env, 'FRESH', DEFAULT_SETTINGS.isFresh),
  };
}

function wholeNumber(
  env: Environment,
  name: string,
  usual: number,
  least: number,
  most: number,
): number {
  const text = env[name];
  if (!text) return usual;
  const value = Number(text);
  if (Number.isInteger(value) && value >= least && value <= most) return value;
  throw new Error(`${name} must be a whole number from ${least} to ${most}, not "${text}".`);
}

function rate(env: Environment, name: string, usual: number): number {
  const text = env[name];
  if (!text) return usual;
  const value = Number(text);
  if (Number.isFinite(value) && value > 0) return value;
  throw new Error(`${name} must be a number above 0 such as ${usual}, not "${text}".`);
}

function onOrOff(env: Environment, name: string, usual: boolean): boolean {
  const text = env[name]?.toLowerCase();
  if (!text) return usual;
  if (['1', 'true', 'on', 'yes'].includes(text)) return true;
  if (['0', 'false', 'off', 'no'].includes(text)) return false;
  throw new Error(`${name} must be "on" or "off", not "${env[name]}".`);
}

function timeSurcharge(env: Environment): Settings['timeSurcharge'] {
  const text = env.TIME_SURCHARGE;
  if (!text) return undefined;
  if (text === 'NIGHT' || text === 'HOLIDAY') return text;
  throw new Error(`TIME_SURCHARGE must be "NIGHT" or "HOLIDAY", not "${text}".`);
}

function origin(env: Environment, name: string): string | undefined {
  const text = env[name];
  if (!text) return undefined;
  if (/^https?:/.test(text) && URL.canParse(text)) return new URL(text).origin;
  throw new Error(`${name} must be an address such as https://example.com, not "${text}".`);
}
