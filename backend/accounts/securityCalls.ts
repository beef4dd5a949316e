import { Type } from '@sinclair/typebox';

import { iso } from '../clock';
import type { Api } from '../http/server';
import { Refusal } from '../refusal';
import type { Account } from './account';
import { deleteAccount } from './deletion';
import type { DeletionParts } from './deletion';
import { changePassword } from './passwordChange';
import { hashPassword, knowsPassword } from './passwords';
import { Password } from './personalFields';

const PasswordChange = Type.Object({ currentPassword: Type.String(), newPassword: Password(8) });

const Deletion = Type.Object({ password: Type.String(), confirmation: Type.String() });

export function securityCalls(api: Api, parts: DeletionParts): void {
  const { sessions } = parts;

  api.get('/client/security', async ({ account }) => ({
    activeSessions: sessions.of(account.id).length,
    accountCreatedAt: iso(account.createdAt),
  }));

  const change = { schema: { body: PasswordChange } };
  api.put('/client/security/password', change, async ({ account, body }) => {
    const passwordHash = await hashPassword(body.newPassword);
    await mustKnowPassword(account, body.currentPassword);
    changePassword(parts, account, passwordHash);
    return {};
  });

  api.post('/client/security/revoke-sessions', async ({ account }) => {
    sessions.end(...sessions.of(account.id));
    return {};
  });

  const deletion = { schema: { body: Deletion } };
  api.delete('/client/account', deletion, async ({ account, body }) => {
    if (body.confirmation !== 'ELIMINAR')
      throw new Refusal(422, 'Escribe ELIMINAR para confirmar.');
    await mustKnowPassword(account, body.password);
    deleteAccount(parts, account);
    return {};
  });
}

async function mustKnowPassword(account: Account, password: string): Promise<void> {
  if (await knowsPassword(account, password)) return;
  throw new Refusal(422, 'Tu contraseña actual no es correcta.');
}
