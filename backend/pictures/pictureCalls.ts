import { Type } from '@sinclair/typebox';
import type { FastifyReply } from 'fastify';

import { PUBLIC } from '../accounts/guard';
import type { DocumentAddresses, Permit } from '../drivers/documentAddresses';
import { refuseFlood } from '../floods';
import { Word } from '../http/schemas';
import { PHOTOS_LIMIT } from '../http/server';
import type { Api } from '../http/server';
import { notFound, notNow } from '../refusal';
import type { World } from '../world';
import { pictureUrl } from './pictures';
import type { Pictures } from './pictures';

const Upload = Type.Object({
  imageBase64: Type.String({ maxLength: 2_750_000, problem: 'La foto es demasiado grande.' }),
  mimeType: Word,
});
const upload = { schema: { body: Upload }, bodyLimit: PHOTOS_LIMIT };

/** How long browsers keep a photo. */
const KEPT_SECONDS = { private: 24 * 60 * 60, others: 365 * 24 * 60 * 60 };

interface Parts {
  world: World;
  pictures: Pictures;
  documentAddresses: DocumentAddresses;
}

export function pictureCalls(api: Api, { world, pictures, documentAddresses }: Parts): void {
  const { accounts } = world;
  const params = Type.Object({ file: Type.String() });
  const querystring = Type.Object({ until: Type.Optional(Word), seal: Type.Optional(Word) });
  const byFile = { ...PUBLIC, schema: { params, querystring } };
  const answer = async (reply: FastifyReply, file: string, permit: Permit) => {
    const isPrivate = documentAddresses.isPrivate(file);
    const isOpen = !isPrivate || documentAddresses.isPermitted(file, permit);
    const picture = isOpen && (await pictures.get(file));
    if (!picture) throw notFound('Esta foto ya no existe.');
    const seconds = KEPT_SECONDS[isPrivate ? 'private' : 'others'];
    return reply
      .type(picture.type)
      .header('cache-control', `private, max-age=${seconds}, immutable`)
      .send(picture.bytes);
  };
  api.get('/uploads/:file', byFile, async ({ params: { file }, query }, reply) =>
    answer(reply, file, query),
  );
  api.get('/client/profile/avatar-file/:file', byFile, async ({ params: { file }, query }, reply) =>
    answer(reply, file, query),
  );

  api.post('/client/profile/avatar', upload, async ({ account, body, origin }) => {
    refuseFlood(world, account.id, 'photo');
    const picture = pictures.addUpload(body);
    pictures.remove(account.picture);
    accounts.update(account, { picture });
    return { avatarUrl: pictureUrl(origin, picture) };
  });

  api.delete('/client/profile/avatar', async ({ account }) => {
    pictures.remove(account.picture);
    accounts.update(account, { picture: null });
    return {};
  });
}

export function driverPhotoCalls(api: Api, { world, pictures }: Parts): void {
  const { accounts } = world;
  api.post('/driver/profile/photo', upload, async ({ account, driver, body, origin }) => {
    refuseFlood(world, account.id, 'photo');
    const picture = pictures.addUpload(body);
    pictures.remove(driver.picture);
    accounts.update(account, { driver: { ...driver, picture } });
    return { avatarUrl: pictureUrl(origin, picture) };
  });

  api.delete('/driver/profile/photo', async ({ account, driver }) => {
    // Passengers who are waiting for this driver look for the face that the app has shown them.
    if (world.unitsOfDriver(account.id).some(({ workday }) => workday)) {
      throw notNow('Finaliza la jornada antes de eliminar tu foto de perfil.');
    }
    pictures.remove(driver.picture);
    accounts.update(account, { driver: { ...driver, picture: null } });
    return {};
  });
}
