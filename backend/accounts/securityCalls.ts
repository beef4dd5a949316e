import { Type } from '@sinclair/typebox';
import type { FastifyRequest } from 'fastify';

import { iso } from '../clock';
import { Word } from '../http/schemas';
import type { Api } from '../http/server';
import { notNow, Refusal } from '../refusal';
import type { World } from '../world';
import type { Account } from './account';
import { deleteAccount } from './deletion';
import type { DeletionParts } from './deletion';
import { SIGNED_OUT } from './guard';
import { changePassword } from './passwordChange';
import { hashPassword, knowsPassword } from './passwords';
import type { PasswordTries } from './passwordTries';
import { Password } from './personalFields';

const PasswordChange = Type.Object({ currentPassword: Word, newPassword: Password(8) });

const NO_PASSWORD =
  'Tu cuenta aún no tiene contraseña. Para crearla, cierra sesión y toca “¿Olvidaste tu contraseña?”.';

const Deletion = Type.Object({ password: Word, confirmation: Word });

type Caller = Pick<FastifyRequest, 'account' | 'sessionId' | 'caller'>;

interface Parts extends DeletionParts {
  tries: PasswordTries;
}

export function securityCalls(api: Api, parts: Parts): void {
  const { world, sessions, tries } = parts;

  /**
   * Checks the password again. Somebody who has found a signed-in phone can't guess faster than at
   * the sign-in.
   */
  async function mustKnowPassword(
    { account, sessionId, caller }: Caller,
    password: string,
  ): Promise<void> {
    if (!account.passwordHash) throw new Refusal(422, NO_PASSWORD);
    await tries.awaitTurn(sessionId);
    const isRight = await knowsPassword(account, password, caller);
    // The owner may have ended the session while the try was waiting.
    if (!sessions.isAlive(sessionId)) throw new Refusal(401, SIGNED_OUT);
    if (!isRight) throw new Refusal(422, 'Tu contraseña actual no es correcta.');
    tries.forget(sessionId);
  }

  api.get('/client/security', async ({ account }) => ({
    activeSessions: sessions.of(account.id).length,
    accountCreatedAt: iso(account.createdAt),
  }));

  const change = { schema: { body: PasswordChange } };
  api.put('/client/security/password', change, async ({ account, sessionId, caller, body }) => {
    mustBeOffDuty(world, account);
    await mustKnowPassword({ account, sessionId, caller }, body.currentPassword);
    const former = account.passwordHash;
    const passwordHash = await hashPassword(body.newPassword, caller);
    // Another device has changed the password in the meantime.
    if (account.passwordHash !== former) throw new Refusal(401, SIGNED_OUT);
    changePassword(parts, account, passwordHash);
    return {};
  });

  api.post('/client/security/revoke-sessions', async ({ account }) => {
    mustBeOffDuty(world, account);
    sessions.end(...sessions.of(account.id));
    return {};
  });

  const deletion = { schema: { body: Deletion } };
  api.delete('/client/account', deletion, async ({ account, sessionId, caller, body }) => {
    if (body.confirmation !== 'ELIMINAR')
      throw new Refusal(422, 'Escribe ELIMINAR para confirmar.');
    await mustKnowPassword({ account, sessionId, caller }, body.password);
    deleteAccount(parts, account);
    return {};
  });
}

/**
 * Refuses a new password and "sign out everywhere" during a workday, since they would also end the
 * session of the phone that is in the vehicle.
 */
function mustBeOffDuty(world: World, { id }: Account): void {
  if (world.unitsOfDriver(id).some(({ workday }) => workday)) {
    throw notNow('Finaliza el recorrido antes de cerrar sesión.');
  }
}
