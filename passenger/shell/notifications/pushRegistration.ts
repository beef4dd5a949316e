/*
 * Gets the phone's push token, hands it to the service and stores it. A sync first checks the
 * passenger's wish and the sign-in, then goes through a cache keyed by user and access token, so
 * that repeated calls don't register again. Behind the cache, one attempt checks the permission,
 * registers and turns each outcome, errors included, into a status. Loading the module also
 * switches on the display of notifications in the foreground.
 */
import { api } from '@/core/api/client';
import { createRegistrationCache } from '@/core/push/registrationCache';
import { PUSH_PROJECT_ID } from '@/core/settings';
import { LEGACY_PUSH_TOKEN_KEY, PUSH_TOKEN_KEY, TOKEN_KEY } from '@/core/storage/keys';
import { storage } from '@/core/storage/secureItems';
import { appInfo } from '@/device/app-info';
import { notifications } from '@/device/notifications';

export { PUSH_TOKEN_KEY };

const ANSWER_MS = 20_000;

export interface PushRegistrationResult {
  /**
   * `unavailable` covers several cases: no physical device, nobody signed in, no project id, or a
   * prompt that ended without a clear refusal.
   */
  status: 'granted' | 'denied' | 'unavailable' | 'error' | 'disabled';
  /**
   * Set with `granted`; with `disabled` it is the token of an earlier registration, if one is
   * stored.
   */
  token: string | null;
}

export type PushPermissionStatus = 'granted' | 'denied' | 'undetermined' | 'unavailable';

interface SyncOptions {
  /**
   * Turned into trimmed text before use; null, undefined and blanks count as signed out.
   */
  userId?: unknown;
  /** False if the passenger wants no alerts. */
  alerts?: boolean;
  quiet?: boolean;
}

// The relay writes its tokens as a word that ends in "PushToken" and the token in brackets.
const RELAY_TOKEN = /^[A-Za-z]+PushToken\[[\w-]+\]$/;
/**
 * Counts the whole text, not just the part in brackets: `DemoPushToken[abc]` fits the pattern but
 * has 18 characters and is refused.
 */
const SHORTEST_RELAY_TOKEN = 20;

notifications.presentInForeground();

/** The current permission for notifications. Never asks the user and never throws. */
export async function getPushPermissionStatus(): Promise<PushPermissionStatus> {
  if (!appInfo.isPhysicalDevice) return 'unavailable';
  try {
    const { granted, status } = await notifications.permission();
    if (granted) return 'granted';
    return status === 'denied' ? 'denied' : 'undetermined';
  } catch {
    // An attempt stops early only on `denied`, so after this answer it still goes on to register.
    return 'unavailable';
  }
}

/**
 * Registers this phone with the service. Returns its push token, or null if the phone or its user
 * gives none.
 */
export async function registerPushToken(): Promise<string | null> {
  if (!appInfo.isPhysicalDevice) return null;
  // Android 8 and later shows a notification only through an existing channel, so both are created
  // before a token can bring one in.
  await createChannels();
  const { granted } = await notifications.permission();
  // Asks the user only if the permission isn't there yet. A refusal gives null, not an error.
  if (!granted && !(await notifications.requestPermission()).granted) return null;
  if (!PUSH_PROJECT_ID) return null;

  // A missing token becomes an empty text and fails the length check below.
  const token = String((await notifications.relayPushToken(PUSH_PROJECT_ID)) ?? '').trim();
  if (token.length < SHORTEST_RELAY_TOKEN || !RELAY_TOKEN.test(token)) {
    throw new Error('No pudimos obtener el registro de notificaciones del teléfono.');
  }
  await api('/client/push-token', {
    method: 'POST',
    body: JSON.stringify({ token, platform: 'android' }),
    timeout: ANSWER_MS,
  });
  // Comes after the request, so a failed registration leaves the stored token as it was.
  await persistPushToken(token);
  return token;
}

async function createChannels(): Promise<void> {
  // The pattern alternates pauses and vibrations in milliseconds: three pulses of 450, 450 and 700
  // with pauses of 180 between them, 1960 in all. Android keeps the importance and sound of a
  // channel that already exists, so new values here reach such phones only under a new id.
  await notifications.createChannel({
    id: 'kelto-alertas',
    name: 'Alertas Kelto',
    importance: 'max',
    vibrationPattern: [0, 450, 180, 450, 180, 700],
    sound: true,
    showBadge: true,
    publicOnLockScreen: false,
  });
  await notifications.createChannel({
    id: 'kelto-silencioso',
    name: 'Kelto silencioso',
    importance: 'low',
    vibrationPattern: null,
    sound: false,
    showBadge: true,
    publicOnLockScreen: false,
  });
}

async function persistPushToken(token: string): Promise<void> {
  await storage.setItemAsync(PUSH_TOKEN_KEY, token);
  // The new token is already stored, so failing to delete the old entry doesn't fail the
  // registration.
  await storage.deleteItemAsync(LEGACY_PUSH_TOKEN_KEY).catch(() => undefined);
}

/**
 * Only a granted result is remembered; after any other, the next call makes a new attempt. It
 * lives at module level, so that all callers share it.
 */
const register = createRegistrationCache<PushRegistrationResult>(
  ({ status }) => status === 'granted',
);

/**
 * Registers this phone for the signed-in passenger, unless they want no alerts. An earlier
 * registration stays. Never throws.
 */
export async function syncPushRegistration({
  userId,
  alerts,
}: SyncOptions): Promise<PushRegistrationResult> {
  // A storage error reads as a missing value, which keeps the sync from throwing.
  const stored = (key: string) => storage.getItemAsync(key).catch(() => null);
  if (alerts === false) return { status: 'disabled', token: await stored(PUSH_TOKEN_KEY) };

  const user = String(userId ?? '').trim();
  // The access token is read only if the phone and the user could be registered at all.
  const accessToken = appInfo.isPhysicalDevice && user ? await stored(TOKEN_KEY) : null;
  if (!accessToken) return { status: 'unavailable', token: null };
  // Another user or a new sign-in gives another key and thus a new registration.
  return register(`${user}:${accessToken}`, attempt);
}

async function attempt(): Promise<PushRegistrationResult> {
  try {
    // Stops before the registration, which would create channels and ask the user again.
    if ((await getPushPermissionStatus()) === 'denied') return { status: 'denied', token: null };
    const token = await registerPushToken();
    if (token) return { status: 'granted', token };
    // No token can mean that the user has just declined or that something else was missing; asking
    // for the status again tells the two apart.
    const isDenied = (await getPushPermissionStatus()) === 'denied';
    return { status: isDenied ? 'denied' : 'unavailable', token: null };
  } catch {
    return { status: 'error', token: null };
  }
}
