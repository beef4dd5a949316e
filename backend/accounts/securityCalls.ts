import { Type } from '@sinclair/typebox';

import { iso } from '../clock';
import type { Api } from '../http/server';
import { Refusal } from '../refusal';
import type { World } from '../world';
import { changePassword } from './passwordChange';
import { isPassword } from './passwords';
import { Password } from './personalFields';
import type { Sessions } from './sessions';

const PasswordChange = Type.Object({ currentPassword: Type.String(), newPassword: Password(8) });

export function securityCalls(api: Api, parts: { world: World; sessions: Sessions }): void {
  const { sessions } = parts;

  api.get('/client/security', async ({ account }) => ({
    activeSessions: sessions.of(account.id).length,
    accountCreatedAt: iso(account.createdAt),
  }));

  const change = { schema: { body: PasswordChange } };
  api.put('/client/security/password', change, async ({ account, body }) => {
    if (!(await isPassword(body.currentPassword, account.passwordHash))) {
      throw new Refusal(422, 'Tu contraseña actual no es correcta.');
    }
    await changePassword(parts, account, body.newPassword);
    return {};
  });

  api.post('/client/security/revoke-sessions', async ({ account }) => {
    sessions.end(...sessions.of(account.id));
    return {};
  });
}
