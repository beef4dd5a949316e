import { naturalSystemText } from '@/core/api/errorTexts';
import { tell } from '@/core/api/tell';
import { PUSH_PROJECT_ID } from '@/core/settings';
import { TOKEN_KEY } from '@/core/storage/keys';
import { getStoredItem } from '@/core/storage/secureItems';
import { within } from '@/core/tools/within';
import { appInfo } from '@/device/app-info';
import { notifications } from '@/device/notifications';
import {
  type NotificationData,
  notificationKey,
  type ReceivedNotification,
} from '@/device/notifications/types';
import { type DriverMessageType, noticeTag } from '@/domain/messages';

import { createRegistrationCache } from './registrationCache';

/** Notifications that tell drivers about passengers while the app is minimised. */

export const DRIVER_NOTIFICATION_CHANNEL_ID = 'kelto-conductores';

export type RegistrationProblem =
  | 'simulator'
  | 'project'
  | 'permission'
  | 'native-token'
  | 'relay-token'
  | 'api'
  | 'unknown';

export interface DriverPushRegistration {
  /** True only when the service has stored the token. */
  enabled: boolean;
  token?: string;
  /** The system's own status of the permission. */
  permission?: string;
  projectId?: string;
  nativeProvider?: string;
  reason?: RegistrationProblem;
  /** Tells the driver what is wrong. */
  message?: string;
}

export interface DriverNotificationEvent {
  id: string;
  title: string;
  body: string;
  receivedAt: string;
  data: NotificationData;
  interaction: 'received' | 'opened';
}

/** The data of a local alert. It leads to the same screen as the data of a push. */
export interface DriverAlertData {
  type?: DriverMessageType;
  batchId?: string;
  unitId?: string;
}

const SHORTEST_RELAY_TOKEN = 20;
/**
 * The system and the relay never give up by themselves, and without a registration a driver can't
 * go online.
 */
const LONGEST_MS = 20_000;
const TAG = '[KeltoPush]';
const GENERAL_PROBLEM = 'No pudimos activar las notificaciones de Kelto.';
const NO_PERMISSION =
  'Activa las notificaciones de Kelto para recibir pasajeros cuando la app esté minimizada.';
const NO_TOKEN = 'No pudimos activar las notificaciones en este teléfono.';

notifications.presentInForeground();

export async function configureDriverNotifications(): Promise<string> {
  await notifications.createChannel({
    id: DRIVER_NOTIFICATION_CHANNEL_ID,
    name: 'Viajes y pasajeros Kelto',
    description: 'Alertas operativas de pasajeros compatibles, recogidas y cambios de viaje.',
    importance: 'max',
    vibrationPattern: [0, 300, 160, 300, 160, 450],
    sound: true,
    lightColor: '#B6F000',
    showBadge: true,
    publicOnLockScreen: true,
  });
  return DRIVER_NOTIFICATION_CHANNEL_ID;
}

const register = createRegistrationCache<DriverPushRegistration>(({ enabled }) => enabled);

/**
 * Registers this phone at the service. A success is remembered for a while, so this may be called
 * on each return to the app. It registers again for a new session or after a failure.
 */
export async function registerDriverPushToken({
  force = false,
  throwOnError = false,
} = {}): Promise<DriverPushRegistration> {
  const session = (await getStoredItem(TOKEN_KEY).catch(() => null)) || 'anonymous';
  const result = await register(session, performDriverPushRegistration, { force });
  if (throwOnError && !result.enabled) throwPushRegistration(result);
  return result;
}

/**
 * Call this on each return to the app. It never asks for the permission, because that question
 * pauses the app, and its end would be the next return.
 */
export async function refreshDriverPushToken(): Promise<DriverPushRegistration> {
  const { granted, status } = await notifications.permission();
  if (granted) return registerDriverPushToken();
  return { enabled: false, permission: status, reason: 'permission', message: NO_PERMISSION };
}

/** Use this where alerts are required. Rejects with a message that tells the driver what to do. */
export async function requireDriverPushToken(): Promise<DriverPushRegistration> {
  return registerDriverPushToken({ throwOnError: true });
}

export function throwPushRegistration(result: DriverPushRegistration): never {
  const code = `KELTO_PUSH_${(result.reason ?? 'unknown').toUpperCase()}`;
  throw Object.assign(new Error(result.message || GENERAL_PROBLEM), { code });
}

class RegistrationError extends Error {
  constructor(
    readonly reason: RegistrationProblem,
    message: string,
  ) {
    super(message);
  }
}

/** Makes one attempt. Never rejects: the result of a failure says why. */
export async function performDriverPushRegistration(): Promise<DriverPushRegistration> {
  const known: Partial<DriverPushRegistration> = {};
  try {
    const token = await announcePhone(known);
    console.info(TAG, 'OK', 'android', known.projectId, known.nativeProvider);
    return { ...known, enabled: true, token };
  } catch (error) {
    const { reason, message } =
      error instanceof RegistrationError
        ? error
        : new RegistrationError('unknown', messageForRegistrationError(error));
    console.warn(TAG, reason, message);
    return { ...known, enabled: false, reason, message };
  }
}

/** Returns the token that the service has stored. Adds to `known` what it finds out on the way. */
async function announcePhone(known: Partial<DriverPushRegistration>): Promise<string> {
  if (!appInfo.isPhysicalDevice) {
    throw new RegistrationError(
      'simulator',
      'Abre KELTO en un teléfono para activar las notificaciones.',
    );
  }
  if (!PUSH_PROJECT_ID) {
    throw new RegistrationError(
      'project',
      'Las notificaciones no están disponibles en esta versión de KELTO.',
    );
  }
  known.projectId = PUSH_PROJECT_ID;

  await configureDriverNotifications();
  known.permission = await askPermission();
  if (known.permission !== 'granted') {
    throw new RegistrationError('permission', NO_PERMISSION);
  }
  return within(LONGEST_MS, announceToken(known), 'timeout');
}

async function announceToken(known: Partial<DriverPushRegistration>): Promise<string> {
  const native = await notifications.devicePushToken().catch(failAs('native-token'));
  known.nativeProvider = native.type || 'android';
  if (!native.data) throw new RegistrationError('native-token', NO_TOKEN);

  const relayed = await notifications.relayPushToken(PUSH_PROJECT_ID).catch(failAs('relay-token'));
  const token = relayed.trim();
  if (token.length < SHORTEST_RELAY_TOKEN) throw new RegistrationError('relay-token', NO_TOKEN);

  await tell('/driver/push-token', { token, platform: 'android' }).catch(
    failAs('api', 'No pudimos terminar de activar las notificaciones. Intenta nuevamente. '),
  );
  return token;
}

async function askPermission(): Promise<string> {
  const current = await notifications.permission();
  const { granted, status } = current.granted ? current : await notifications.requestPermission();
  // Some systems grant it silently, under a status of their own.
  return granted ? 'granted' : status;
}

const failAs =
  (reason: RegistrationProblem, before = '') =>
  (error: unknown): never => {
    throw new RegistrationError(reason, before + messageForRegistrationError(error));
  };

const EXPLANATIONS: [RegExp, string][] = [
  [/^$/, GENERAL_PROBLEM],
  [
    /firebase|fcm|google-services/i,
    'Las notificaciones no están disponibles en esta versión. Actualiza KELTO o contacta a soporte.',
  ],
  [
    /project.?id|experienceid/i,
    'Las notificaciones no están disponibles en esta versión de KELTO.',
  ],
  [
    /network|fetch|internet|timeout/i,
    'No pudimos registrar las notificaciones por un problema de conexión. Revisa Internet e inténtalo nuevamente.',
  ],
];

export function messageForRegistrationError(error: unknown): string {
  const text = String((error as Error | null)?.message ?? error ?? '').trim();
  const explanation = EXPLANATIONS.find(([pattern]) => pattern.test(text));
  return (
    explanation?.[1] ??
    'No pudimos activar las notificaciones. Intenta nuevamente o contacta a soporte KELTO.'
  );
}

/**
 * Reports notifications that arrive while the app runs, and those that the driver opens. Returns a
 * function that stops this.
 */
export function subscribeDriverNotifications(
  listener: (event: DriverNotificationEvent) => void,
): () => void {
  const deliver = (
    notification: ReceivedNotification,
    interaction: DriverNotificationEvent['interaction'],
  ) =>
    listener({
      id: notificationKey(notification),
      title: naturalSystemText(notification.title || 'Kelto'),
      body: naturalSystemText(notification.body || 'Tienes una nueva actualización.'),
      receivedAt: new Date().toISOString(),
      data: notification.data,
      interaction,
    });
  const stops = [
    notifications.onReceived((notification) => deliver(notification, 'received')),
    notifications.onTapped(({ notification }) => deliver(notification, 'opened')),
  ];
  return () => stops.forEach((stop) => stop());
}

/** Shows an alert at once. A tap on it opens the same screen as a push with the same data. */
export async function sendLocalDriverAlert(
  title: string,
  body: string,
  data: DriverAlertData = {},
): Promise<void> {
  const channelId = await configureDriverNotifications();
  await notifications.showLocal({
    title,
    body,
    data: { source: 'local', targetMode: 'DRIVER', ...data },
    channelId,
    tag: noticeTag(data.type),
  });
}
