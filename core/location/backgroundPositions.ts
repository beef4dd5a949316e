import { getRealtimeAccessToken } from '@/core/api/client';
import { learnServiceTime, serviceNow } from '@/core/api/serviceTime';
import { API_URL } from '@/core/settings';
import { REFRESH_TOKEN_KEY } from '@/core/storage/keys';
import { getStoredItem } from '@/core/storage/secureItems';
import { ageOf } from '@/core/tools/ageOf';
import { within } from '@/core/tools/within';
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

/** What the phone knows of the service's time may be off by so much. */
const UNSURE_MS = 2000;

/**
 * How old a fix is. Satellites tell the true time and other sources the phone's, which may be minutes off.
 * Fixes arrive soon, so the clock that makes it younger is meant. Some phones report fixes without their
 * time. One that is dated a moment ahead of the clocks has just come.
 */
export function ageOfFix({ timestamp }: Pick<Fix, 'timestamp'>): number {
  const ages = [serviceNow(), Date.now()]
    .map((clock) => clock - timestamp)
    .filter((age) => age > -UNSURE_MS);
  return timestamp && ages.length > 0 ? Math.max(0, Math.min(...ages)) : 0;
}

/** The time of a fix by the service's clock. */
export const capturedAt = (fix: Fix): string =>
  new Date(serviceNow() - ageOfFix(fix)).toISOString();

export interface PostResult {
  ok: boolean;
  /** 0 without an answer. */
  status: number;
}

const NO_SESSION: PostResult = { ok: false, status: 401 };
const NOT_NOW: PostResult = { ok: false, status: 503 };
const NO_ANSWER: PostResult = { ok: false, status: 0 };

const POST_WITHIN_MS = 20_000;
/** A phone runs five calls at a time: positions on a slow line leave room for all others. */
const MOST_AT_ONCE = 3;
const open: AbortController[] = [];
const latest = new Map<string, AbortController>();

/**
 * Sends a position as the signed-in account; after a 401 once more, with a renewed token. On a slow line
 * several are on their way at once, and each may arrive. Null when this one didn't, and a newer one has
 * been sent since.
 */
export async function postPosition(path: string, body: object): Promise<PostResult | null> {
  const own = new AbortController();
  latest.set(path, own);
  open.push(own);
  if (open.length > MOST_AT_ONCE) open[0]?.abort();
  const timer = setTimeout(() => own.abort(), POST_WITHIN_MS);
  const result = await postSigned(path, body, own.signal).catch(() => NO_ANSWER);
  clearTimeout(timer);
  open.splice(open.indexOf(own), 1);
  return result.ok || latest.get(path) === own ? result : null;
}

const LET_GO_MS = 5000;

/**
 * Android counts how long the app's jobs take, and hands over no more positions once their time is used up.
 * A job lasts as long as its task: on a slow line the task ends first, and the post goes on by itself. Not in
 * a start without a screen, where the app ends with its last task.
 */
export async function letGoOf(taskName: string, posted: Promise<void>): Promise<void> {
  if (!startedByThisRun.has(taskName)) return posted;
  return within(LET_GO_MS, posted).catch(() => undefined);
}

async function postSigned(path: string, body: object, signal: AbortSignal): Promise<PostResult> {
  const token = await getRealtimeAccessToken();
  if (!token) return withoutToken();
  const result = await post(path, body, token, signal);
  if (result.status !== 401) return result;

  const renewed = await getRealtimeAccessToken(true);
  if (!renewed) return withoutToken();
  // The same token again: it can't be renewed at the moment, and the session may well be good.
  return renewed === token ? NOT_NOW : post(path, body, renewed, signal);
}

/** A session that can still be renewed isn't over: the renewal failed for the moment. */
const withoutToken = async (): Promise<PostResult> =>
  (await getStoredItem(REFRESH_TOKEN_KEY)) ? NOT_NOW : NO_SESSION;

async function post(
  path: string,
  body: object,
  token: string,
  signal: AbortSignal,
): Promise<PostResult> {
  const sentAt = Date.now();
  const { ok, status, headers } = await fetch(API_URL + path, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` },
    body: JSON.stringify(body),
    signal,
  });
  learnServiceTime(headers.get('date'), sentAt);
  return { ok, status };
}

/** Whether the instant that is stored under the key is at most so old. */
export async function isRecent(lastPublishKey: string, maxAgeMs: number): Promise<boolean> {
  const publishedAt = Number(await getStoredItem(lastPublishKey).catch(() => null));
  return publishedAt > 0 && ageOf(publishedAt) <= maxAgeMs;
}

const hasStarted = (taskName: string) => backgroundLocation.hasStarted(taskName).catch(() => false);

const startedByThisRun = new Set<string>();

/**
 * Yields whether the updates had to be started. Those that the system brought back after it ended the
 * app run at another pace and without their notice: they are asked for again.
 */
export async function ensureUpdates(
  taskName: string,
  options: BackgroundUpdateOptions,
): Promise<boolean> {
  const wasRunning = await hasStarted(taskName);
  if (wasRunning && startedByThisRun.has(taskName)) return false;
  // Noted before they run, so that `stopEarlierUpdates` never takes them for those of an earlier run.
  startedByThisRun.add(taskName);
  try {
    await backgroundLocation.start(taskName, options);
  } catch (failure) {
    startedByThisRun.delete(taskName);
    throw failure;
  }
  return !wasRunning;
}

/** Stops the updates only if an earlier run of the app started them, and this run hasn't taken them over. */
export async function stopEarlierUpdates(taskName: string): Promise<void> {
  const isRunning = await hasStarted(taskName);
  if (isRunning && !startedByThisRun.has(taskName)) await backgroundLocation.stop(taskName);
}

export async function stopUpdates(taskName: string): Promise<void> {
  startedByThisRun.delete(taskName);
  if (!(await hasStarted(taskName))) return;
  await backgroundLocation.stop(taskName).catch(async (failure) => {
    // The phone refuses when another part of the app has stopped them at the same moment.
    if (await hasStarted(taskName)) throw failure;
  });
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
