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

/**
 * Shared by the tasks that send the driver's and the passenger's position. The system may start the
 * app without a screen just to run one, so tasks read all that they need from the device's stores.
 */

/** The service's time, as the phone knows it, may be off by this much. */
const UNSURE_MS = 2000;

/**
 * How old a fix is, in milliseconds. Satellites tell the true time, but other sources use the
 * phone's clock, which may be minutes off. Since fixes arrive quickly, take the clock that makes
 * this one younger. A fix that is later than both clocks counts as new, and so does one without a
 * time, which some phones report.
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
/** A phone sends only five calls at once. On a slow connection, this leaves room for others. */
const MOST_AT_ONCE = 3;
const open: AbortController[] = [];
const latest = new Map<string, AbortController>();

/**
 * Sends a position for the signed-in account, and after a 401 once more with a renewed token. On a
 * slow connection, several positions are sent at the same time. Returns null if this one failed but
 * a newer one has been sent since.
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
 * Ends the system's job after a few seconds, while a slow post goes on by itself. Android adds up
 * how long the app's jobs take, and delivers no more positions once their time is used up. If the
 * app was started without a screen, wait for the post, because the app ends with its last task.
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
  // If it's the same token, it can't be renewed now, but the session may still be valid.
  return renewed === token ? NOT_NOW : post(path, body, renewed, signal);
}

/** If there still is a refresh token, the session isn't over: only this renewal has failed. */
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
    timeout: POST_WITHIN_MS,
  });
  learnServiceTime(headers.get('date'), sentAt);
  return { ok, status };
}

/** Whether the time that is stored under this key is at most `maxAgeMs` ago. */
export async function isRecent(lastPublishKey: string, maxAgeMs: number): Promise<boolean> {
  const publishedAt = Number(await getStoredItem(lastPublishKey).catch(() => null));
  return publishedAt > 0 && ageOf(publishedAt) <= maxAgeMs;
}

const hasStarted = (taskName: string) => backgroundLocation.hasStarted(taskName).catch(() => false);

const startedByThisRun = new Set<string>();

/**
 * Starts the updates, and returns whether none were running. If the system brought them back after
 * it had ended the app, they run at another pace and without their notification. Then they are
 * started again.
 */
export async function ensureUpdates(
  taskName: string,
  options: BackgroundUpdateOptions,
): Promise<boolean> {
  const wasRunning = await hasStarted(taskName);
  if (wasRunning && startedByThisRun.has(taskName)) return false;
  // Note this before they run, so that `stopEarlierUpdates` doesn't take them for older ones.
  startedByThisRun.add(taskName);
  try {
    await backgroundLocation.start(taskName, options);
  } catch (failure) {
    startedByThisRun.delete(taskName);
    throw failure;
  }
  return !wasRunning;
}

/** Stops updates that an earlier run of the app started, unless this run has taken them over. */
export async function stopEarlierUpdates(taskName: string): Promise<void> {
  const isRunning = await hasStarted(taskName);
  if (isRunning && !startedByThisRun.has(taskName)) await backgroundLocation.stop(taskName);
}

export async function stopUpdates(taskName: string): Promise<void> {
  startedByThisRun.delete(taskName);
  if (!(await hasStarted(taskName))) return;
  await backgroundLocation.stop(taskName).catch(async (failure) => {
    // The phone refuses if another part of the app has stopped them at the same moment.
    if (await hasStarted(taskName)) throw failure;
  });
}
