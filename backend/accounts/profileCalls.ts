import { Type } from '@sinclair/typebox';

import type { ClientProfile } from '@/domain/passengers';

import type { Api } from '../http/server';
import { pictureUrl } from '../pictures/pictures';
import type { World } from '../world';
import type { Account } from './account';
import { cleanEmail, dayOf, Email, Name, Phone } from './personalFields';
import { changePerson } from './personChange';

const FreeText = Type.String({ maxLength: 300 });
const Profile = Type.Object({
  name: Name(2),
  email: Email,
  phone: Phone,
  documentId: FreeText,
  birthDate: FreeText,
  city: FreeText,
  address: FreeText,
  emergencyPhone: FreeText,
});

const Preferences = Type.Object({
  nearby: Type.Boolean(),
  alerts: Type.Boolean(),
  quiet: Type.Boolean(),
});

export function profileCalls(api: Api, world: World): void {
  api.get('/client/profile', async ({ account, origin }) => clientProfile(account, origin));

  api.put('/client/profile', { schema: { body: Profile } }, async ({ account, body, origin }) => {
    // Complete, so that the compiler asks for each new field of the profile.
    const person: Omit<ClientProfile, 'avatarUrl'> = {
      name: body.name.trim(),
      email: cleanEmail(body.email),
      phone: body.phone.trim(),
      documentId: body.documentId.trim(),
      birthDate: dayOf(body.birthDate, 'Esa fecha de nacimiento no existe.'),
      city: body.city.trim(),
      address: body.address.trim(),
      emergencyPhone: body.emergencyPhone.trim(),
    };
    const { emergencyPhone } = person;
    // A new emergency contact applies to both modes.
    const driver = emergencyPhone !== account.emergencyPhone && account.driver;
    changePerson(world, account, {
      ...person,
      ...(driver && { driver: { ...driver, emergencyPhone, updatedAt: world.clock.now() } }),
    });
    return clientProfile(account, origin);
  });

  api.get('/client/preferences', async ({ account }) => ({ preferences: account.preferences }));

  const preferences = { schema: { body: Preferences } };
  api.put('/client/preferences', preferences, async ({ account, body }) => {
    world.accounts.update(account, { preferences: body });
    return { preferences: body };
  });
}

/** Contains no id, role or status, because the app merges this record into the signed-in user. */
function clientProfile(account: Account, origin: string): ClientProfile {
  const { name, email, phone, documentId, birthDate, city, address, emergencyPhone } = account;
  return {
    name,
    email,
    phone,
    documentId,
    birthDate,
    city,
    address,
    emergencyPhone,
    avatarUrl: pictureUrl(origin, account.picture),
  };
}
