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
  /** Milliseconds until the answer's head must have arrived. Without it the call has no limit. */
  timeout?: number;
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

/** The time limit for an answer's body: a line that dies in the middle of it reports no failure. */
const LONGEST_BODY_MS = 60_000;

/** After a 429 the whole app keeps quiet until this instant, by a clock that nobody can set. */
let coolDownUntil = 0;

/**
 * Sends one request and yields the answer's `data`; the whole body when there is no `data`, and null
 * when there is no body. Every failure that the user may see is an `ApiError`.
 *
 * A call that is sent again belongs to the account that began it: once somebody else has signed in, it fails.
 *
 * With `retry` false a call is sent once only: after a renewal of the session it fails with a 503 and
 * the caller decides, since the first try may have taken effect.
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

/** The token for a socket's handshake or a plain request; null when there is none. Never fails. */
export async function getRealtimeAccessToken(force = false): Promise<string | null> {
  const token = await getStoredItem(TOKEN_KEY);
  if (!force && !tokenNeedsRefresh(token, 45)) return token;
  return (await refreshAccessToken()) ?? getStoredItem(TOKEN_KEY);
}

async function currentToken(isPublic: boolean): Promise<string | null> {
  // Who signs in needs no token: one that the phone can't read any more must not keep anybody out.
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

/** Returns when the request may be sent again with a new token; throws in every other case. */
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
  // The renewal, or the user, may have ended the session already.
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
    // Known by its name: the platform's errors may come from another script context, where `instanceof` fails.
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
    throw noConnection(); // lost halfway through the answer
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
