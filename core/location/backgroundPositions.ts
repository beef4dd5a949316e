import { getRealtimeAccessToken } from '@/core/api/client';
import { API_URL } from '@/core/settings';
import { getStoredItem } from '@/core/storage/secureItems';
import { backgroundLocation } from '@/device/background-location';
import type { BackgroundUpdateOptions } from '@/device/background-location/types';
import type { Fix } from '@/device/location/types';
import { systemAlert } from '@/device/system-alert';

/**
 * What the driver's and the passenger's position tasks have in common. The system may start the app
 * without any screen to run one: nothing here is remembered between two calls.
 */

export const validCoordinate = (lat: number, lng: number) =>
  Number.isFinite(lat) && Number.isFinite(lng) && Math.abs(lat) <= 90 && Math.abs(lng) <= 180;

/** Some phones report fixes without their time. */
export const capturedAt = ({ timestamp }: Fix) => new Date(timestamp || Date.now()).toISOString();

export interface PostResult {
  ok: boolean;
  status: number;
}

const NO_SESSION: PostResult = { ok: false, status: 401 };
const NOT_NOW: PostResult = { ok: false, status: 503 };

/** Sends a position as the signed-in account; after a 401 once more, with a renewed token. */
export async function postPosition(path: string, body: object): Promise<PostResult> {
  const token = await getRealtimeAccessToken();
  const result = token ? await post(path, body, token) : NO_SESSION;
  if (result.status !== 401) return result;

  const renewed = await getRealtimeAccessToken(true);
  if (!renewed) return NO_SESSION;
  // The same token again: it can't be renewed at the moment, and the session may well be good.
  return renewed === token ? NOT_NOW : post(path, body, renewed);
}

async function post(path: string, body: object, token: string): Promise<PostResult> {
  const { ok, status } = await fetch(API_URL + path, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` },
    body: JSON.stringify(body),
  });
  return { ok, status };
}

/** Whether the instant that is stored under the key is at most so old. */
export async function isRecent(lastPublishKey: string, maxAgeMs: number): Promise<boolean> {
  const publishedAt = Number(await getStoredItem(lastPublishKey).catch(() => null));
  return Number.isFinite(publishedAt) && publishedAt > 0 && Date.now() - publishedAt <= maxAgeMs;
}

const hasStarted = (taskName: string) => backgroundLocation.hasStarted(taskName).catch(() => false);

/** Yields whether the updates had to be started. Running ones stay as they are. */
export async function ensureUpdates(
  taskName: string,
  options: BackgroundUpdateOptions,
): Promise<boolean> {
  if (await hasStarted(taskName)) return false;
  await backgroundLocation.start(taskName, options);
  return true;
}

export async function stopUpdates(taskName: string): Promise<void> {
  if (await hasStarted(taskName)) await backgroundLocation.stop(taskName);
}

/** Explains what a permission is for before the system asks for it. Closing the alert is a no. */
export const agreesTo = (
  title: string,
  message: string,
  answers: { no: string; yes: string },
): Promise<boolean> =>
  new Promise((resolve) => {
    systemAlert.show(
      title,
      message,
      [
        { text: answers.no, style: 'cancel', onPress: () => resolve(false) },
        { text: answers.yes, onPress: () => resolve(true) },
      ],
      { cancelable: true, onDismiss: () => resolve(false) },
    );
  });
