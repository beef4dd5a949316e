import { act, fireEvent, screen, waitFor } from 'expo-router/testing-library';

import { api } from '@/core/api/client';
import { passengerKeys } from '@/core/data/keys';
import { passengerQueries } from '@/core/data/queryClient';
import { setBiometricLoginEnabled } from '@/core/session/biometrics';
import { REFRESH_TOKEN_KEY } from '@/core/storage/keys';
import { getStoredItem } from '@/core/storage/secureItems';
import { motionControls } from '@/device/motion/index.simulated';
import { picturesControls } from '@/device/pictures/index.simulated';
import { systemAlertControls } from '@/device/system-alert/index.simulated';
import type { ClientProfile } from '@/domain/passengers';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { Profile } from './Profile';

const service = serviceInTests();
beforeEach(() => motionControls.setReduced(true));

const open = async (as: string) => {
  const page = await openScreen('passenger/(tabs)/profile/index', Profile, {
    as,
    neighbours: ['index'],
  });
  await screen.findByText('Mi perfil');
  await screen.findByLabelText('Cambiar foto de perfil');
  return page;
};
const accountOf = (email: string) => service.world.accounts.find(email)!;
const choose = (text: string) => {
  fireEvent.press(screen.getByLabelText('Cambiar foto de perfil'));
  act(() => systemAlertControls.press(text));
};
const isFree = () =>
  waitFor(() => expect(screen.getByLabelText('Cambiar foto de perfil')).toBeEnabled());

test('a photo is saved for passenger and driver, but a working driver keeps theirs', async () => {
  const BOTH = 'mixta@example.com';
  await open(BOTH);
  service.faults.next('/client/profile/avatar', { lostAnswer: true });
  choose('Elegir de la galería');
  await waitFor(() => expect(accountOf(BOTH).picture).toBeTruthy());
  await isFree();
  expect(screen.queryByText(/No pudimos/)).toBeNull();
  const { driver } = accountOf(BOTH);

  // Drivers at work keep their photo, since passengers look for that face.
  service.faults.next('/driver/profile/photo', { status: 409, message: 'Jornada activa.' });
  jest.spyOn(console, 'warn').mockReturnValueOnce();
  choose('Quitar foto');
  await screen.findByText(/^Foto eliminada en Pasajero/);
  await isFree();
  expect(accountOf(BOTH).picture).toBeNull();
  expect(accountOf(BOTH).driver?.picture).toBe(driver?.picture);
});

test('a photo that can’t be chosen or saved says why, and the old one stays', async () => {
  await open('pasajera@example.com');
  picturesControls.setPermission('library', 'blocked');
  choose('Elegir de la galería');
  fireEvent.press(await screen.findByText(/^Permite acceso a tus fotos/));
  expect(screen.queryByText(/^Permite acceso/)).toBeNull();
  picturesControls.setPermission('library', 'granted');
  service.faults.next('/client/profile/avatar', { status: 422, message: 'Esa foto no.' });
  await isFree();
  choose('Elegir de la galería');
  await screen.findByText('Esa foto no.');
  expect(accountOf('pasajera@example.com').picture).toBeNull();
});

test('an upload that ends after another user has signed in doesn’t change their profile', async () => {
  const page = await open('pasajera@example.com');
  service.faults.next('/client/profile/avatar', { delayMs: 400 });
  // The service doesn't learn yet that the first session is over, so it accepts the photo.
  service.faults.always('/auth/logout', { status: 503 });
  choose('Elegir de la galería');
  await page.signIn('sinfoto@example.com');
  await act(async () =>
    passengerQueries.setQueryData(
      passengerKeys.profile,
      await api<ClientProfile>('/client/profile'),
    ),
  );
  await waitFor(() => expect(accountOf('pasajera@example.com').picture).toBeTruthy());
  await isFree();
  expect(passengerQueries.getQueryData(passengerKeys.profile)).toMatchObject({ avatarUrl: null });
});

test('after signing out, biometrics can’t open the account again', async () => {
  const { leadsTo } = await open('pasajera@example.com');
  await setBiometricLoginEnabled(true);
  fireEvent.press(screen.getByRole('button', { name: /^Cerrar sesión/ }));
  fireEvent.press(screen.getAllByRole('button', { name: 'Cerrar sesión' }).at(-1)!);
  await leadsTo('/');
  expect(await getStoredItem(REFRESH_TOKEN_KEY)).toBeNull();
});

test('trips and free rides that can’t be loaded don’t count as none', async () => {
  service.faults.always('/client/trips', { status: 503 });
  service.faults.always('/client/referrals', { status: 422 });
  await open('pasajera@example.com');
  const keys = [[...passengerKeys.completedTrips, 'profile'], passengerKeys.referrals];
  await waitFor(() =>
    expect(keys.map((key) => passengerQueries.getQueryState(key)?.status)).toEqual([
      'error',
      'error',
    ]),
  );
  expect(screen.queryByText('Aún no tienes viajes')).toBeNull();
  expect(screen.queryByText('0')).toBeNull();
});
