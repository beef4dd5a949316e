import { api } from '@/core/api/client';
import { ApiError } from '@/core/api/errors';
import { read } from '@/core/api/read';
import { expireLocalSession } from '@/core/api/renewal';
import { changeSession, deleteSession } from '@/core/storage/changeSession';
import {
  LEGACY_BIOMETRIC_ENABLED_KEY,
  LEGACY_REFRESH_TOKEN_KEY,
  LEGACY_TOKEN_KEY,
  LEGACY_USER_KEY,
  REFRESH_TOKEN_KEY,
  TOKEN_KEY,
  USER_KEY,
} from '@/core/storage/keys';
import { deleteStoredItem, getStoredItem, setStoredItem } from '@/core/storage/secureItems';
import { within } from '@/core/tools/within';
import type { SessionUser } from '@/domain/session';

import { isBiometricLoginEnabled, setBiometricLoginEnabled } from './biometrics';

/** Stores, restores and deletes the session on this device. */

export function requireKeltoUser(user: unknown): SessionUser {
  const role = String((user as SessionUser | null)?.role);
  if (role !== 'CLIENT' && role !== 'DRIVER') {
    throw new Error(
      'No pudimos validar tu cuenta Kelto. Verifica tus credenciales o contacta soporte.',
    );
  }
  return user as SessionUser;
}

export async function storeUser(user: unknown): Promise<SessionUser> {
  const valid = requireKeltoUser(user);
  await setStoredItem(USER_KEY, JSON.stringify(valid));
  return valid;
}

export const fetchUser = async (retry = true) =>
  storeUser(await read<SessionUser>('/auth/me', { retry }));

export interface SignInAnswer {
  token?: string;
  refreshToken?: string;
  user?: SessionUser;
  profile?: SessionUser;
}

export async function persistSession(answer: SignInAnswer | null): Promise<SessionUser> {
  const { token, refreshToken } = answer ?? {};
  if (!token) throw new Error('No pudimos iniciar tu sesión. Inténtalo nuevamente.');
  await changeSession(() =>
    Promise.all([
      setStoredItem(TOKEN_KEY, token),
      refreshToken
        ? setStoredItem(REFRESH_TOKEN_KEY, refreshToken)
        : deleteStoredItem(REFRESH_TOKEN_KEY),
    ]),
  );
  const user = answer?.user ?? answer?.profile;
  return user ? storeUser(user) : fetchUser(false);
}

export const clearSession = (): Promise<void> => changeSession(deleteSession);

/** Locks the app: of the tokens, only the refresh token stays, for the next biometric sign-in. */
export const clearUnlockedSession = (): Promise<void> =>
  changeSession(async () => {
    await Promise.all(
      [TOKEN_KEY, USER_KEY, LEGACY_TOKEN_KEY, LEGACY_USER_KEY].map(deleteStoredItem),
    );
  });

/** Moves the session of the driver's former, separate app to the present keys. */
export async function migrateLegacyDriverSession(): Promise<void> {
  const pairs = [
    [LEGACY_TOKEN_KEY, TOKEN_KEY],
    [LEGACY_REFRESH_TOKEN_KEY, REFRESH_TOKEN_KEY],
    [LEGACY_USER_KEY, USER_KEY],
  ] as const;
  const moveFlag = async () => {
    const [legacy, enabled] = await Promise.all([
      getStoredItem(LEGACY_BIOMETRIC_ENABLED_KEY),
      isBiometricLoginEnabled(),
    ]);
    if (legacy === '1' && !enabled) await setBiometricLoginEnabled(true);
  };
  await Promise.all([
    moveFlag(),
    ...pairs.map(async ([from, to]) => {
      const [legacy, current] = await Promise.all([getStoredItem(from), getStoredItem(to)]);
      if (legacy && !current) await setStoredItem(to, legacy);
    }),
  ]);
  await Promise.all(
    [...pairs.map(([from]) => from), LEGACY_BIOMETRIC_ENABLED_KEY].map(deleteStoredItem),
  );
}

// How long the start waits for the service, since phones never give up on a dead connection.
const LONGEST_RESTORE_MS = 5_000;
/** A late answer still counts, but not forever, since a phone sends only five calls at once. */
const LATEST_MS = 60_000;

/**
 * Returns the account of an unlocked device, or null. Without a connection, the stored account is
 * used. If the answer comes too late for the start, `finish` gets it, as long as `isSame` says that
 * the device still has the session that asked.
 */
export async function restoreUser(
  finish: (late: SessionUser | null) => void,
  isSame: () => boolean,
): Promise<SessionUser | null> {
  if (!(await hasTokens())) return null;
  const answer = settleRestore(isSame);
  try {
    return await within(LONGEST_RESTORE_MS, answer);
  } catch {
    void answer.then(
      (user) => isSame() && finish(user),
      () => undefined,
    );
    return storedUser();
  }
}

/**
 * Asks the service who is signed in. Returns null if the session is over. If this rejects, the
 * session may still be valid.
 */
async function settleRestore(isSame: () => boolean): Promise<SessionUser | null> {
  try {
    const user = requireKeltoUser(await api<SessionUser>('/auth/me', { timeout: LATEST_MS }));
    return isSame() ? await storeUser(user) : user;
  } catch (error) {
    const isOver = error instanceof ApiError && (error.status === 401 || error.status === 403);
    if (!isOver) throw error;
    if (isSame()) await expireLocalSession();
    return null;
  }
}

/** The stored account, if the device has tokens. Doesn't ask the service, and never rejects. */
export async function storedUser(): Promise<SessionUser | null> {
  try {
    if (!(await hasTokens())) return null;
    return requireKeltoUser(JSON.parse((await getStoredItem(USER_KEY)) ?? 'null'));
  } catch {
    return null;
  }
}

export async function hasTokens(): Promise<boolean> {
  const tokens = await Promise.all([TOKEN_KEY, REFRESH_TOKEN_KEY].map(getStoredItem));
  return tokens.some(Boolean);
}
