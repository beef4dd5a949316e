import { API_URL } from '@/core/settings';
import { REFRESH_TOKEN_KEY, TOKEN_KEY } from '@/core/storage/keys';
import { getStoredItem } from '@/core/storage/secureItems';
import { within } from '@/core/tools/within';

import { tokenNeedsRefresh } from './accessToken';
import { mustBeSameAccount } from './account';
import { CONNECTION_TEXTS, reportConnection } from './connection';
import { ApiError } from './errors';
import { expireLocalSession, lastRenewalError, refreshAccessToken } from './renewal';
import { learnServiceTime } from './serviceTime';

export interface ApiOptions {
  method?: string;
  /** JSON text. */
  body?: string;
  headers?: Record<string, string>;
  /** Time limit for the headers of the response, in milliseconds. None by default. */
  timeout?: number;
}

declare global {
  interface RequestInit {
    /**
     * Android's own time limit, in milliseconds. It also ends a call in the background, where no
     * timer runs. Browsers ignore it.
     */
    timeout?: number | undefined;
  }
}

const PUBLIC_PATHS = new Set([
  '/auth/login',
  '/auth/refresh',
  '/auth/register',
  '/auth/register/client',
  '/auth/register/verify',
  '/auth/verify-register',
  '/auth/resend-code',
  '/auth/forgot-password',
  '/auth/reset-password',
]);

/** The time limit for reading a response body. A connection that drops halfway reports no error. */
const LONGEST_BODY_MS = 60_000;

/**
 * After a 429, all calls except session renewals fail until this time. It is measured with
 * `performance.now()`, since the phone's clock can be set.
 */
let coolDownUntil = 0;

/**
 * Sends one request. Returns the answer's `data`, or the whole body if it has none, or null if
 * there is no body. Every failure that the user may see is an `ApiError`.
 *
 * A call is only sent again for the account that started it. If somebody else has signed in since,
 * it fails.
 *
 * With `retry` false, a call is sent only once. If the service refuses its token, it fails with a
 * 503 after the session has been renewed, and the caller decides whether to send it again.
 */
export async function api<T>(path: string, options: ApiOptions = {}, retry = true): Promise<T> {
  refuseDuringCoolDown(path);
  const isPublic = PUBLIC_PATHS.has(path) || path.startsWith('/legal/documents/');
  const token = await currentToken(isPublic);
  const response = await send(path, options, token);
  const body = await parseResponse(response);

  if (response.status === 429) throw startCoolDown(response, body);
  if (response.status === 401 && !isPublic) {
    await renewAfterRefusal(token, body, retry);
    return api<T>(path, options, false);
  }

  const envelope = body as { ok?: boolean; data?: unknown; message?: string } | null;
  if (!response.ok || envelope?.ok === false) {
    throw new ApiError(
      response.status,
      envelope?.message || 'No pudimos procesar la solicitud. Intenta nuevamente.',
      body,
    );
  }
  return (envelope?.data ?? body) as T;
}

/**
 * The token for a live connection or a request that doesn't use `api`, or null if there is none.
 * Rejects only if the secure store fails.
 */
export async function getRealtimeAccessToken(force = false): Promise<string | null> {
  const token = await getStoredItem(TOKEN_KEY);
  if (!force && !tokenNeedsRefresh(token, 45)) return token;
  return (await refreshAccessToken()) ?? getStoredItem(TOKEN_KEY);
}

async function currentToken(isPublic: boolean): Promise<string | null> {
  // Signing in needs no token, so it must work even if the phone can no longer read the stored one.
  if (isPublic) return getStoredItem(TOKEN_KEY).catch(() => null);
  const token = await getStoredItem(TOKEN_KEY);
  if (!tokenNeedsRefresh(token)) return token;

  const renewed = await refreshAccessToken();
  mustBeSameAccount(token, renewed);
  if (renewed) return renewed;
  const problem = lastRenewalError();
  if (problem) throw problem;

  const [access, refresh] = await Promise.all([
    getStoredItem(TOKEN_KEY),
    getStoredItem(REFRESH_TOKEN_KEY),
  ]);
  if (!access && !refresh) throw sessionOver();
  return token;
}

/** Returns if the request may be sent again with a new token, and throws in every other case. */
async function renewAfterRefusal(refused: string | null, body: unknown, retry: boolean) {
  const stored = await getStoredItem(TOKEN_KEY);
  mustBeSameAccount(refused, stored);
  if (stored && stored !== refused) {
    if (retry) return;
    throw new ApiError(503, 'Tu sesión se actualizó. Intenta de nuevo la operación.');
  }
  const renewed = await refreshAccessToken();
  mustBeSameAccount(refused, renewed);
  if (renewed) {
    if (retry) return;
    throw new ApiError(503, 'Tu sesión se actualizó. Intenta nuevamente.');
  }
  const problem = lastRenewalError();
  if (problem) throw problem;
  // The renewal or the user may have ended the session already.
  const left = await getStoredItem(TOKEN_KEY);
  mustBeSameAccount(refused, left);
  if (left) await expireLocalSession();
  throw sessionOver(body);
}

const sessionOver = (body?: unknown) =>
  new ApiError(401, 'Tu sesión venció. Inicia sesión nuevamente.', body);

async function send(path: string, options: ApiOptions, token: string | null): Promise<Response> {
  const { timeout, headers, ...request } = options;
  const abort = new AbortController();
  const timer = timeout ? setTimeout(() => abort.abort(), timeout) : undefined;
  const sentAt = Date.now();
  try {
    const response = await fetch(API_URL + path, {
      ...request,
      cache: 'no-store',
      signal: abort.signal,
      // A little longer than ours, which tells a slow connection from a lost one.
      timeout: timeout && timeout + 1000,
      headers: {
        'Content-Type': 'application/json',
        'Cache-Control': 'no-cache',
        ...(token ? { Authorization: `Bearer ${token}` } : undefined),
        ...headers,
      },
    });
    reportConnection(true);
    learnServiceTime(response.headers.get('date'), sentAt);
    return response;
  } catch (error) {
    if (abort.signal.aborted) {
      reportConnection(false);
      throw new ApiError(408, CONNECTION_TEXTS.slow);
    }
    // Compare the name, since `instanceof` fails for errors from another script context.
    if ((error as Error | null)?.name === 'TypeError') throw noConnection();
    throw error;
  } finally {
    clearTimeout(timer);
  }
}

function noConnection() {
  reportConnection(false);
  return new ApiError(0, CONNECTION_TEXTS.none);
}

async function parseResponse(response: Response): Promise<unknown> {
  const text = await within(LONGEST_BODY_MS, response.text()).catch(() => {
    throw noConnection(); // the connection dropped halfway
  });
  if (!text) return null;
  try {
    return JSON.parse(text);
  } catch {
    throw new ApiError(response.status, 'No pudimos cargar la información. Intenta nuevamente.');
  }
}

function refuseDuringCoolDown(path: string): void {
  const left = coolDownUntil - performance.now();
  if (left > 0 && !path.startsWith('/auth/refresh')) throw new ApiError(429, coolDownText(left));
}

function startCoolDown(response: Response, body: unknown): ApiError {
  const asked = Number(response.headers.get('retry-after') ?? 0);
  const wait = (Number.isFinite(asked) && asked > 0 ? Math.min(60, asked) : 8) * 1000;
  coolDownUntil = Math.max(coolDownUntil, performance.now() + wait);
  return new ApiError(
    429,
    (body as { message?: string } | null)?.message || coolDownText(wait),
    body,
  );
}

const coolDownText = (ms: number) =>
  `Kelto está sincronizando. Reintenta en ${Math.max(1, Math.ceil(ms / 1000))}s.`;

export { clearStoredSession, setSessionExpiredHandler } from './renewal';
