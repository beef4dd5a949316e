import { portrait } from '../seeds/photos';
import { startService } from '../service';
import { Journal } from '../store/journal';
import { memoryStore } from '../testing/memoryStore';
import { signIn } from '../testing/people';
import { Pictures, readUpload } from './pictures';

/** The first bytes of small files, as cameras and graphics programs write them. */
const HEADS = {
  'image/png': (width: number, height: number) =>
    `89504e470d0a1a0a0000000d49484452${hex(width, 4)}${hex(height, 4)}0802000000`,
  // A comment and padding bytes come before the segment that contains the size.
  'image/jpeg': (width: number, height: number) =>
    `ffd8fffe0006ffc00000ffffc200110${8}${hex(height, 2)}${hex(width, 2)}03`,
  'image/webp': (width: number, height: number) =>
    `524946460000000057454250565038580a00000000000000${little(width - 1)}${little(height - 1)}`,
};
const hex = (value: number, bytes: number) => value.toString(16).padStart(bytes * 2, '0');
const little = (value: number) => (hex(value, 3).match(/../g) ?? []).reverse().join('');

test.each(Object.entries(HEADS))(
  'a small %s file that contains a huge picture is refused',
  (mimeType, head) => {
    const upload = (width: number, height: number) =>
      readUpload({
        mimeType,
        imageBase64: Buffer.from(head(width, height), 'hex').toString('base64'),
      });
    expect(upload(4096, 720).type).toBe(mimeType);
    expect(() => upload(720, 20_000)).toThrow('demasiado grande');
    expect(() => upload(4097, 720)).toThrow('demasiado grande');
  },
);

test('a photo is shown even before it can be saved, and leaves the database with its account', async () => {
  jest.spyOn(console, 'error').mockImplementation();
  jest.spyOn(console, 'info').mockImplementation();
  const { store, state } = memoryStore();
  const service = await startService({ port: 0, store });
  const { call } = await signIn(service, 'postulante');
  const { type: mimeType, bytes } = portrait([0, 0, 0], [255, 255, 255]);
  const photo = { imageBase64: bytes.toString('base64'), mimeType };
  const show = async () => {
    const { data } = await call('GET', '/auth/me');
    const shown = await fetch(data.avatarUrl);
    return Buffer.from(await shown.arrayBuffer()).equals(bytes);
  };

  state.isFull = true;
  expect((await call('POST', '/client/profile/avatar', photo)).status).toBe(503);
  expect(await show()).toBe(true);
  state.isFull = false;
  expect((await call('POST', '/client/profile/avatar', photo)).status).toBe(200);
  expect(await show()).toBe(true);

  const saved = async () =>
    (await store.load()).filter(({ kind, document }) => kind === 'picture' && document).length;
  const before = await saved();
  const leaving = { password: service.seeds.password, confirmation: 'ELIMINAR' };
  expect((await call('DELETE', '/client/account', leaving)).status).toBe(200);
  // The account's photo, and those of its application.
  expect(await saved()).toBe(before - 8);
  await service.stop();
  jest.restoreAllMocks();
});

test('all answers with the same photo share its bytes, and an unknown name costs no read', async () => {
  const { store } = memoryStore();
  const picture = jest.fn(store.picture);
  const journal = await Journal.open({ ...store, picture });
  const pictures = new Pictures(journal);
  const file = pictures.add(portrait([0, 0, 0], [255, 255, 255]));
  await journal.saved();
  const [first, second] = await Promise.all([pictures.get(file), pictures.get(file)]);
  const third = await pictures.get(file);
  expect(await pictures.get('unknown.png')).toBeUndefined();
  for (const each of [second, third]) expect(each?.bytes).toBe(first?.bytes);
  expect(picture.mock.calls).toEqual([[file]]);
  await journal.close();
});
