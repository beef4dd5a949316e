import { API_URL } from '@/core/settings';
import { changeSession, deleteSession } from '@/core/storage/changeSession';
import { REFRESH_TOKEN_KEY, TOKEN_KEY, USER_KEY } from '@/core/storage/keys';
import { getStoredItem, setStoredItem } from '@/core/storage/secureItems';
import { pause } from '@/core/tools/pause';
import { within } from '@/core/tools/within';

import { tokenNeedsRefresh } from './accessToken';
import { ApiError } from './errors';

/**
 * Renews the session. The tokens are only in the secure store, not in memory: a background task of
 * this app, which runs in its own script context, may replace them at any moment.
 */

const OTHER_CONTEXT_CHECKS = 20;
const OTHER_CONTEXT_PAUSE_MS = 150;
/** Kept short, since every other call waits for the renewal before its own time limit begins. */
const ANSWER_MS = 15_000;

type ExpiredHandler = () => void | Promise<void>;

let running: Promise<string | null> | null = null;
let lastError: ApiError | null = null;
let expiredHandler: ExpiredHandler | null = null;

/** Why the last renewal brought no token, if the session may still be valid. */
export const lastRenewalError = () => lastError;

/** Sets the only function that is called after an expired session has been deleted. */
export function setSessionExpiredHandler(handler: ExpiredHandler | null): void {
  expiredHandler = handler;
}

export async function clearStoredSession(): Promise<void> {
  lastError = null;
  await changeSession(deleteSession);
}

/** Deletes a session that is over, and reports that. */
export async function expireLocalSession(): Promise<void> {
  await clearStoredSession();
  await expiredHandler?.();
}

/** Returns the new access token, or null. Calls at the same time share one renewal. */
export function refreshAccessToken(): Promise<string | null> {
  running ??= renew().finally(() => {
    running = null;
  });
  return running;
}

async function renew(): Promise<string | null> {
  lastError = null;
  try {
    const refreshToken = await getStoredItem(REFRESH_TOKEN_KEY);
    if (!refreshToken) return null;

    const { ok, status, body } = await ask(refreshToken);
    if (status === 401) return await tokenOfAnotherContext(refreshToken);
    if (status === 403) return await endSession(refreshToken);
    if (!ok) {
      lastError = new ApiError(
        status === 429 ? 429 : 503,
        'No pudimos mantener tu sesión activa por un problema temporal. Intenta nuevamente.',
      );
      return null;
    }
    if (body?.ok === false || !body?.data?.token) {
      lastError = new ApiError(503, 'No pudimos mantener tu sesión activa. Intenta nuevamente.');
      return null;
    }
    return await store(refreshToken, body.data);
  } catch {
    lastError = new ApiError(
      503,
      'No pudimos conectarnos para renovar la sesión. Reintentaremos al recuperar la señal.',
    );
    return null;
  }
}

/**
 * Reads the whole response within the time limit, since a connection may die without an error
 * before or after the headers.
 */
async function ask(refreshToken: string) {
  const abort = new AbortController();
  const answer = async () => {
    const response = await fetch(`${API_URL}/auth/refresh`, {
      method: 'POST',
      cache: 'no-store',
      headers: { 'Content-Type': 'application/json', 'Cache-Control': 'no-cache' },
      body: JSON.stringify({ refreshToken }),
      signal: abort.signal,
      timeout: ANSWER_MS,
    });
    const { ok, status } = response;
    return { ok, status, body: ok ? await response.json() : null };
  };
  try {
    return await within(ANSWER_MS, answer());
  } finally {
    abort.abort();
  }
}

interface RenewedSession {
  token: string;
  refreshToken?: string;
  user?: unknown;
}

const store = (sent: string, { token, refreshToken, user }: RenewedSession) =>
  changeSession(async () => {
    // In the meantime, the user may have signed out, or somebody else may have signed in.
    if ((await getStoredItem(REFRESH_TOKEN_KEY)) !== sent) return getStoredItem(TOKEN_KEY);

    if (refreshToken) await setStoredItem(REFRESH_TOKEN_KEY, refreshToken);
    await setStoredItem(TOKEN_KEY, token);
    if (user) await setStoredItem(USER_KEY, JSON.stringify(user));
    return token;
  });

/**
 * The refused refresh token may have been replaced a moment ago by another script context of this
 * app. Waits for the tokens of that context and uses them. If there are none, the session is over.
 */
async function tokenOfAnotherContext(sent: string): Promise<string | null> {
  let replaced = false;
  for (let check = 1; check <= OTHER_CONTEXT_CHECKS; check += 1) {
    const [refreshToken, token] = await Promise.all([
      getStoredItem(REFRESH_TOKEN_KEY),
      getStoredItem(TOKEN_KEY),
    ]);
    if (refreshToken && refreshToken !== sent) {
      replaced = true;
      if (token && !tokenNeedsRefresh(token, 0)) return token;
    }
    if (check < OTHER_CONTEXT_CHECKS) await pause(OTHER_CONTEXT_PAUSE_MS);
  }
  if (!replaced) return endSession(sent);

  lastError = new ApiError(
    503,
    'Kelto está terminando de sincronizar tu sesión. Reintenta en unos segundos.',
  );
  return null;
}

/**
 * Deletes the session whose refresh token was sent, because the service has ended it. A session
 * that has begun since then stays.
 */
async function endSession(sent: string): Promise<string | null> {
  const isMeant = await changeSession(async () => {
    const current = await getStoredItem(REFRESH_TOKEN_KEY);
    if (current && current !== sent) return false;
    await deleteSession();
    return true;
  });
  if (!isMeant) return getStoredItem(TOKEN_KEY);
  await expiredHandler?.();
  return null;
}
