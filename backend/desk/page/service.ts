import type { TOKEN_KEY, USER_KEY } from '@/core/storage/keys';
import type { SessionUser } from '@/domain/session';

import { controls } from './phone';

// The app's own names. The service imports only types from the app, so the compiler checks that
// these are the same.
const TOKEN: typeof TOKEN_KEY = 'kelto_auth_token';
const USER: typeof USER_KEY = 'kelto_auth_user';

/** The account that is signed in on the phone. */
async function phoneAccount(): Promise<SessionUser | null> {
  const stored = await controls('secureStore')?.read(USER);
  return stored ? (JSON.parse(stored) as SessionUser) : null;
}

export async function ownEmail(): Promise<string> {
  const account = await phoneAccount();
  if (!account?.email) throw new Error('Nadie ha iniciado sesión en el teléfono.');
  return account.email;
}

/**
 * Reads from the service as the phone does. Null if there is nothing, or nothing for this account.
 */
export async function askAsPhone<T>(path: string): Promise<T | null> {
  const token = await controls('secureStore')?.read(TOKEN);
  if (!token) return null;
  const answer = await fetch(`/api/v1${path}`, { headers: { authorization: `Bearer ${token}` } });
  const text = answer.ok ? await answer.text() : '';
  return text ? (JSON.parse(text) as { data: T }).data : null;
}

/** Makes something happen in the town. Fails with the service's own error message. */
export async function pull<T>(lever: string, body: object): Promise<T> {
  const answer = await fetch(`/dev/${lever}`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(body),
  });
  const result = await answer.json();
  if (!answer.ok) throw new Error(result.message);
  return result as T;
}
