import { API_URL } from '@/core/settings';
import { appState } from '@/device/app-state';
import { reachability } from '@/device/reachability';

import { tokenNeedsRefresh } from './accessToken';

const ANSWER_MS = 20_000;

interface EndingSession {
  token?: string | null;
  refreshToken?: string | null;
  /** Only if this phone must no longer get notifications. */
  pushToken?: string | null;
}

/**
 * Asks the service to end a session that the phone is deleting. Uses only the given tokens, because
 * the store is being emptied, or may already hold those of the next account. Don't wait for this: a
 * failure changes nothing on the phone.
 */
export async function signOutAtService({
  token = null,
  refreshToken,
  pushToken,
}: EndingSession): Promise<void> {
  try {
    if (pushToken) {
      // The service removes a push token only for its owner, whose access token may have expired.
      if (tokenNeedsRefresh(token) && refreshToken) {
        const renewed = await send('POST', '/auth/refresh', { refreshToken });
        token = renewed?.token ?? token;
        refreshToken = renewed?.refreshToken ?? refreshToken;
      }
      await send('DELETE', '/client/push-token', { token: pushToken }, token);
    }
  } catch {
    // Go on: the push token moves to the next account that signs in on this phone.
  }
  if (!refreshToken) return;
  const endSession = () => send('POST', '/auth/logout', { refreshToken }, token);
  await endSession().catch(() => insistOn(endSession));
}

/**
 * Tries again whenever the network or the app's state changes, as long as the app runs. Until the
 * session has ended, this phone shows the notifications of the user who has left.
 */
function insistOn(action: () => Promise<unknown>): void {
  // Don't wait for earlier tries, which may hang: the service ends a session only once.
  const tryAgain = () =>
    void action().then(
      () => stops.forEach((stop) => stop()),
      () => undefined,
    );
  const stops = [reachability, appState].map(({ subscribe }) => subscribe(tryAgain));
}

interface RenewedTokens {
  token?: string;
  refreshToken?: string;
}

async function send(
  method: string,
  path: string,
  body: object,
  token?: string | null,
): Promise<RenewedTokens | undefined> {
  // Without a time limit, this call could hang and block those of the next account.
  const abort = new AbortController();
  const timer = setTimeout(() => abort.abort(), ANSWER_MS);
  try {
    const response = await fetch(API_URL + path, {
      method,
      headers: {
        'Content-Type': 'application/json',
        ...(token ? { Authorization: `Bearer ${token}` } : undefined),
      },
      body: JSON.stringify(body),
      signal: abort.signal,
    });
    if (response.ok) return (await response.json()).data;
    // After a 429 or a server error, the call can be sent again. Any other refusal is final.
    if (response.status === 429 || response.status >= 500) throw new Error(response.statusText);
    return undefined;
  } finally {
    clearTimeout(timer);
  }
}
