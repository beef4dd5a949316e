import { api } from '@/core/api/client';
import { WEB_PUSH_OWNER_KEY } from '@/core/storage/keys';
import { ageOf } from '@/core/tools/ageOf';
import { within } from '@/core/tools/within';
import { webPush } from '@/device/web-push';
import type { BrowserSubscription, PushWorker } from '@/device/web-push/types';

/**
 * Binds a browser to one account, so that push messages reach only the signed-in user. Requests are
 * sent only once: repeating one with a renewed session could bind the browser to the next account.
 */

export interface WebPushPayload {
  /** The account that the push is for. */
  userId: string;
  /** "driver", or anything else for a passenger. */
  targetMode: string;
  /** "opened" after a click on the notification; anything else is a delivery. */
  interaction?: string;
  type: string;
  title: string;
  body: string;
  /** The address in the app that it opens, if there is one. */
  actionPath?: string;
  /** For drivers: the ride that it is about. */
  requestId?: string;
}

interface Prepared {
  accountId: string;
  worker: PushWorker;
  serverKey: Uint8Array;
  subscription: BrowserSubscription | null;
}

const WORKER_WAIT_MS = 8_000;
const SAVE_AGAIN_MS = 600_000;
const P256_KEY_BYTES = 65;

/** Counts the revocations. What began before the latest one must not bind anything. */
let generation = 0;
let prepared: Prepared | null = null;
let savedAt = 0;
let preparing: { accountId: string; result: Promise<boolean> } | null = null;

export const webPushSupported = () => webPush.isSupported();

export const webPushPermission = () =>
  webPush.isSupported() ? webPush.permission() : 'unavailable';

/** True if this browser receives the account's pushes, false if the user has to enable them. */
export function prepareWebPush(accountId: string): Promise<boolean> {
  if (preparing?.accountId === accountId) return preparing.result;

  const attempt = { accountId, result: prepare(accountId) };
  preparing = attempt;
  const clear = () => {
    if (preparing === attempt) preparing = null;
  };
  attempt.result.then(clear, clear);
  return attempt.result;
}

async function prepare(accountId: string): Promise<boolean> {
  if (!webPush.isSupported() || !accountId) {
    throw new Error('Este navegador no admite Web Push.');
  }
  const start = generation;
  const worker = await activeWorker();
  let subscription = await worker.subscription();
  requireSameSession(start);

  if (subscription && readOwner() !== accountId) {
    await subscription.unsubscribe();
    subscription = null;
  }
  const answer = await api<{ publicKey?: string; accountId?: unknown } | null>(
    '/web-push/key',
    { timeout: 7_000 },
    false,
  );
  requireSameSession(start);
  if (String(answer?.accountId) !== accountId) throw new Error('La cuenta cambió.');

  const serverKey = decodeKey(answer?.publicKey ?? '');
  if (serverKey.length !== P256_KEY_BYTES) throw new Error('Web Push no está configurado.');
  if (subscription && !sameBytes(subscription.serverKey, serverKey)) {
    await subscription.unsubscribe();
    subscription = null;
  }
  requireSameSession(start);
  prepared = { accountId, worker, serverKey, subscription };

  const receives = () =>
    subscription !== null && webPush.permission() === 'granted' && readOwner() === accountId;
  if (subscription && receives() && ageOf(savedAt) > SAVE_AGAIN_MS) {
    await save(subscription, accountId, start);
  }
  return receives();
}

/** Call this directly from the user's touch: only then may the browser ask for the permission. */
export async function enableWebPush(accountId: string): Promise<string> {
  const start = generation;
  const state = prepared;
  if (state?.accountId !== accountId) {
    throw new Error('Las alertas aún no están preparadas. Reintenta.');
  }
  if (webPush.permission() === 'denied') throw new Error(NO_PERMISSION);
  const subscription = state.subscription ?? (await subscribe(state));
  try {
    const endpoint = await save(subscription, accountId, start);
    state.subscription = subscription;
    return endpoint;
  } catch (error) {
    // The next try needs a new subscription, since nothing arrives through an ended one.
    state.subscription = null;
    await subscription.unsubscribe().catch(() => undefined);
    throw error;
  }
}

const NO_PERMISSION = 'Permite notificaciones de KELTO en los ajustes del navegador.';

/** Browsers have their own messages for a refusal, in English. */
const subscribe = ({ worker, serverKey }: Prepared) =>
  worker.subscribe(serverKey).catch(() => {
    const isDenied = webPush.permission() === 'denied';
    throw new Error(isDenied ? NO_PERMISSION : 'No se pudieron activar las notificaciones.');
  });

/** Returns the endpoint if this browser already receives the account's pushes, else null. */
export async function syncWebPush(accountId: string): Promise<string | null> {
  const isBound =
    webPush.isSupported() &&
    accountId !== '' &&
    readOwner() === accountId &&
    webPush.permission() === 'granted';
  if (!isBound || !(await prepareWebPush(accountId))) return null;
  return prepared?.subscription?.endpoint ?? null;
}

/** Unbinds this browser. Never rejects, so that a sign-out can always go on. */
export async function revokeWebPush(deleteOnServer = true): Promise<void> {
  generation += 1;
  prepared = null;
  preparing = null;
  savedAt = 0;
  if (!webPush.isSupported()) return;

  const owner = readOwner();
  forgetOwner();
  const subscription = await currentSubscription().catch(() => null);
  if (!subscription) return;

  const body = subscriptionBody(subscription, owner);
  await subscription.unsubscribe().catch(() => undefined);
  if (deleteOnServer && owner) {
    await api('/web-push/subscription', { method: 'DELETE', body, timeout: 3_000 }, false).catch(
      () => undefined,
    );
  }
}

/**
 * Reports the pushes for the account that this browser is bound to. Returns a function that stops
 * this.
 */
export function listenWebPush(listener: (payload: WebPushPayload) => void): () => void {
  if (!webPush.isSupported()) return () => undefined;
  return webPush.onWorkerMessage((message) => {
    const { kind, payload } = (message ?? {}) as { kind?: string; payload?: WebPushPayload };
    if (kind === 'KELTO_WEB_PUSH' && payload && String(payload.userId) === readOwner()) {
      listener(payload);
    }
  });
}

async function save(subscription: BrowserSubscription, accountId: string, start: number) {
  requireSameSession(start);
  const body = subscriptionBody(subscription, accountId);
  await api('/web-push/subscription', { method: 'POST', body, timeout: 7_000 }, false);
  requireSameSession(start);
  webPush.storage.setItem(WEB_PUSH_OWNER_KEY, accountId);
  savedAt = Date.now();
  return subscription.endpoint;
}

function requireSameSession(start: number): void {
  if (generation !== start) throw new Error('La sesión cambió.');
}

async function activeWorker(): Promise<PushWorker> {
  const worker = await webPush.worker();
  if (worker?.isActive) return worker;

  const tooLate = 'Actualiza KELTO para activar las notificaciones.';
  return within(WORKER_WAIT_MS, webPush.readyWorker(), tooLate);
}

const currentSubscription = async () => (await webPush.worker())?.subscription() ?? null;

const subscriptionBody = (subscription: BrowserSubscription, accountId: string | null) =>
  JSON.stringify({ ...subscription.record(), accountId });

// Browsers may deny access to their storage, for example in private windows.
function readOwner(): string | null {
  try {
    return webPush.storage.getItem(WEB_PUSH_OWNER_KEY);
  } catch {
    return null;
  }
}

function forgetOwner(): void {
  try {
    webPush.storage.removeItem(WEB_PUSH_OWNER_KEY);
  } catch {
    // The subscription is ended all the same.
  }
}

/** Decodes a base64url text. Returns no bytes if it is invalid. */
function decodeKey(text: string): Uint8Array {
  try {
    const base64 = text.replace(/-/g, '+').replace(/_/g, '/');
    const bytes = atob(base64.padEnd(Math.ceil(base64.length / 4) * 4, '='));
    return Uint8Array.from(bytes, (character) => character.charCodeAt(0));
  } catch {
    return new Uint8Array();
  }
}

const sameBytes = (a: Uint8Array | null, b: Uint8Array) =>
  a?.length === b.length && a.every((byte, index) => byte === b[index]);
