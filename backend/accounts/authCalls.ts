import { Type } from '@sinclair/typebox';
import { createHash } from 'node:crypto';

import type { Counts } from '../counts';
import { Word } from '../http/schemas';
import type { Api } from '../http/server';
import { Refusal } from '../refusal';
import { sessionUser } from './account';
import { signInName } from './accounts';
import type { Accounts } from './accounts';
import { PUBLIC } from './guard';
import { hashPassword, knowsPassword } from './passwords';
import type { PasswordTries } from './passwordTries';
import type { Sessions } from './sessions';

const Login = Type.Object({
  emailOrPhone: Type.String({ ...Word, problem: 'Escribe tu correo o teléfono.' }),
  password: Type.String({ ...Word, problem: 'Escribe tu contraseña.' }),
});
const RefreshToken = Type.Object({ refreshToken: Word });

interface Parts {
  accounts: Accounts;
  counts: Counts;
  sessions: Sessions;
  tries: PasswordTries;
}

/** Longer than any real e-mail address or phone. */
const LONGEST_NAME = 200;

/**
 * How many wrong tries with the same password are quick within an hour. A whole town may call from
 * one address, and many people choose the same password.
 */
const MOST_ALIKE = 100;
const HOUR_MS = 60 * 60_000;

export function authCalls(api: Api, { accounts, counts, sessions, tries }: Parts): void {
  // An unknown account takes as long as a wrong password, so that nobody can find out who has an
  // account.
  const decoy = hashPassword('').then((passwordHash) => ({ passwordHash }));

  const login = { ...PUBLIC, schema: { body: Login } };
  api.post('/auth/login', login, async ({ body, origin, caller }) => {
    const who = `${caller} ${signInName(body.emailOrPhone).slice(0, LONGEST_NAME)}`;
    // Somebody may also try one common password on everybody's account.
    const guess = `guess ${caller} ${createHash('sha256').update(body.password).digest('hex')}`;
    const isCommon = counts.endOf(guess, MOST_ALIKE) > 0;
    await Promise.all([tries.awaitTurn(who), isCommon && tries.awaitTurn(guess)]);
    const account = accounts.find(body.emailOrPhone);
    const isRight = await knowsPassword(account ?? (await decoy), body.password, caller);
    if (!account || !isRight) {
      // Count only wrong tries, so that a whole class of drivers can sign in with the password that
      // their trainer gave them.
      counts.add(guess, HOUR_MS);
      throw new Refusal(401, 'Correo, teléfono o contraseña incorrectos.');
    }
    tries.forget(who);
    return { ...sessions.begin(account.id), user: sessionUser(account, origin) };
  });

  // Answered even while the database is unavailable. If a restart loses the renewal, the phone's
  // old and new tokens both still work.
  const renewal = { config: { public: true, forgettable: true }, schema: { body: RefreshToken } };
  api.post('/auth/refresh', renewal, async ({ body }) => sessions.renew(body.refreshToken));

  api.get('/auth/me', async ({ account, origin }) => sessionUser(account, origin));

  // Public, since the app may sign out with an expired access token, or with none.
  api.post('/auth/logout', { ...PUBLIC, schema: { body: RefreshToken } }, async ({ body }) => {
    const session = sessions.find(body.refreshToken);
    if (session) sessions.end(session);
    return {};
  });
}
