import type { NotificationData } from '@/device/notifications/types';
import type { PassengerMessageType } from '@/domain/messages';

/**
 * Decides which screen a notification opens. Its data comes from outside the app, so an address in
 * it is opened only if it is safe and belongs to a passenger's screen. Otherwise the kind and
 * category decide.
 */

export type AppMode = 'driver' | 'passenger';

export type PushNotificationData = NotificationData;

export interface PushTarget {
  mode: AppMode;
  /** With its query, if it has one. */
  pathname: string;
  /** For the operation screen of a unit. */
  params?: { unitId: string; zoneName: string };
}

const MODE_WORDS: Record<string, AppMode> = {
  DRIVER: 'driver',
  CONDUCTOR: 'driver',
  DRIVERS: 'driver',
  PASSENGER: 'passenger',
  CLIENT: 'passenger',
  PASAJERO: 'passenger',
  PASSENGERS: 'passenger',
};

// These are parts of names, so that kinds of an older or newer service lead somewhere sensible, too.
const DRIVER_KINDS = [
  'PASSENGER_ASSIGNED',
  'JOURNEY_UPDATED',
  'CANDIDATE',
  'DRIVER_OFFER',
  'DRIVER_ASSIGNMENT',
  'KELTO_DRIVER',
];

const PASSENGER_KINDS = [
  'SHARED_RIDE',
  'RIDE_',
  'UNIT_APPROACHING',
  'DRIVER_ARRIVED',
  'DRIVER_NEAR',
  'REFUND',
  'RECHARGE',
  'PAYMENT',
  'FARE',
  'WALLET',
  'SUPPORT',
];

const TABS = '/passenger/(tabs)';
const NOTIFICATION_CENTRE = `${TABS}/profile/notifications`;

/** The screen for each kind of message that doesn't name its own. */
export const PASSENGER_SCREENS: Record<PassengerMessageType, string> = {
  RIDE_MATCHED: `${TABS}/routes?view=live`,
  DRIVER_NEAR: `${TABS}/routes?view=live`,
  DRIVER_ARRIVED: `${TABS}/routes?view=live`,
  RIDE_NEAR_DESTINATION: `${TABS}/routes`,
  RIDE_COMPLETED: `${TABS}/routes`,
  RIDE_CANCELLED: `${TABS}/routes`,
  RIDE_EXPIRED: `${TABS}/routes`,
  REFUND: `${TABS}/profile/wallet?tab=movements`,
  PAYMENT_CONFIRMED: `${TABS}/activity`,
  RECHARGE_PAID: `${TABS}/profile/wallet`,
  FARE_CHARGE: `${TABS}/qr`,
  DANGER: NOTIFICATION_CENTRE,
  WARNING: NOTIFICATION_CENTRE,
  SUCCESS: NOTIFICATION_CENTRE,
  INFO: NOTIFICATION_CENTRE,
};

const isKnown = (kind: string): kind is PassengerMessageType =>
  Object.hasOwn(PASSENGER_SCREENS, kind);

/** Null if the account lacks the mode that the notification belongs to. */
export function resolveKeltoPushTarget(
  data: PushNotificationData = {},
  currentMode: AppMode,
  driverCapable: boolean,
  passengerCapable: boolean,
): PushTarget | null {
  const mode = modeOf(data) ?? currentMode;
  if (mode === 'passenger') {
    return passengerCapable ? { mode, pathname: resolvePassengerNotificationPath(data) } : null;
  }
  if (!driverCapable) return null;

  const unitId = String(data.unitId || data.driverUnitId || '').trim();
  if (!isValidId(unitId) || safeActionPath(data.actionPath) === '/home') {
    return { mode, pathname: '/home' };
  }
  // Cut between whole characters, since half an emoji can't be part of an address.
  const zoneName = Array.from(String(data.zoneName ?? ''))
    .slice(0, 100)
    .join('');
  return { mode, pathname: '/operation', params: { unitId, zoneName } };
}

function modeOf(data: PushNotificationData): AppMode | undefined {
  const word = MODE_WORDS[capitals(data.targetMode || data.audience || data.mode || data.role)];
  if (word) return word;

  const action = safeActionPath(data.actionPath);
  if (action && /^\/(operation(\?.*)?|home)$/.test(action)) return 'driver';
  if (normalizePassengerActionPath(action)) return 'passenger';

  const kind = capitals(data.type || data.event);
  if (contains(kind, DRIVER_KINDS)) return 'driver';
  if (contains(kind, PASSENGER_KINDS) || contains(categoryOf(data), PASSENGER_KINDS)) {
    return 'passenger';
  }
  return undefined;
}

/** The screen for a passenger's notification; the notification centre if nothing else fits. */
export function resolvePassengerNotificationPath(data: PushNotificationData = {}): string {
  const action = normalizePassengerActionPath(data.actionPath);
  if (action) return action;

  const kind = capitals(data.type);
  if (isKnown(kind)) return PASSENGER_SCREENS[kind];

  // An older or newer service may have sent it.
  const category = categoryOf(data);
  const either = (...words: string[]) => contains(kind, words) || contains(category, words);

  if (either('REFUND')) return `${TABS}/profile/wallet?tab=movements`;
  if (contains(kind, LIVE_RIDE_KINDS)) return `${TABS}/routes?view=live`;
  // A charge that waits for the passenger. If more follows, as in "..._PAID", it is settled.
  if (kind.endsWith('FARE_CHARGE') || contains(kind, ['FARE_PENDING', 'PAYMENT_PENDING'])) {
    return `${TABS}/qr`;
  }
  if (
    contains(kind, ['RECHARGE', 'WALLET', 'FINANCING']) ||
    contains(category, ['RECHARGES', 'FINANCING'])
  ) {
    return `${TABS}/profile/wallet`;
  }
  if (contains(kind, ['FARE', 'PAYMENT']) || contains(category, ['PAYMENTS'])) {
    return `${TABS}/activity`;
  }
  if (either('SUPPORT')) return `${TABS}/profile/support`;
  if (either('SHARED_RIDE', 'RIDE', 'REFERRAL', 'ROUTE', 'UNIT')) return `${TABS}/routes`;
  return NOTIFICATION_CENTRE;
}

const LIVE_RIDE_KINDS = [
  'UNIT_APPROACHING',
  'PROXIMITY',
  'DRIVER_NEAR',
  'DRIVER_ARRIVED',
  'RIDE_MATCHED',
  'DRIVER_EN_ROUTE',
];

/** Addresses from the time when there were two apps, by their first segment. */
const SHORT_PATHS = new Map<string, (path: string) => string>([
  ['(tabs)', (path) => `/passenger${path}`],
  ['stop', () => `${TABS}/activity`],
  ['stops', () => `${TABS}/activity`],
  ['activity', () => `${TABS}/activity`],
  ['route', () => `${TABS}/routes`],
  ['routes', () => `${TABS}/routes`],
  ['shared', () => `${TABS}/routes`],
  ['wallet', () => `${TABS}/profile/wallet`],
  ['profile', (path) => TABS + path],
  ['qr', (path) => TABS + path],
  ['tracking', (path) => TABS + path],
]);

const ALLOWED = /^\/passenger\/\(tabs\)\/(routes|activity|tracking|qr|wallet|index|profile)(\/|$)/;

/** The passenger's screen for an address from outside, or null if it mustn't be opened. */
export function normalizePassengerActionPath(value: unknown): string | null {
  const [path = '', query] = safeActionPath(value)?.split('?') ?? [];
  const full = path.startsWith('/passenger/')
    ? path
    : SHORT_PATHS.get(path.split('/')[1] ?? '')?.(path);
  if (!full || !ALLOWED.test(full)) return null;
  // The router names the first screen of a folder after the folder alone.
  return withQuery(full.replace(/\/index\/?$/, ''), query);
}

/** The address, or null if it could lead out of the app's own paths. */
export function safeActionPath(value: unknown): string | null {
  if (typeof value !== 'string') return null;
  const text = value.trim();
  if (text.length > 320 || !/^\/(?!\/)/.test(text) || /[\\\r\n\t#]/.test(text)) return null;

  const [path = '', query] = text.split('?');
  const climbs = path.split('/').some((segment) => segment === '.' || segment === '..');
  // Also refuse what is encoded twice: the router decodes parameters again for the screen.
  if (climbs || /%(25)*(2f|5c|2e|00)/i.test(path)) return null;
  return withQuery(path, query);
}

export const isValidId = (id: string) => /^[A-Za-z0-9_-]{1,100}$/.test(id);

const withQuery = (path: string, query?: string) => (query ? `${path}?${query}` : path);

const capitals = (value: unknown) => String(value ?? '').toUpperCase();

const categoryOf = (data: PushNotificationData) =>
  capitals(data.notificationCategory || data.category);

const contains = (text: string, words: string[]) => words.some((word) => text.includes(word));
