import { fireEvent, screen, waitFor } from 'expo-router/testing-library';

import { api } from '@/core/api/client';
import { driverKeys, passengerKeys } from '@/core/data/keys';
import { driverQueries, passengerQueries } from '@/core/data/queryClient';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { useAuth } from '@/core/session/AuthProvider';
import { picturesControls } from '@/device/pictures/index.simulated';
import type { DriverProfile } from '@/driver/home/driverProfile';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { ProfileView } from './ProfileView';

const service = serviceInTests();
const nothing = async () => undefined;

function Profile({ active = false }) {
  const { user, biometrics, updateUser } = useAuth();
  const me = useScreenQuery(
    { queryKey: driverKeys.me, queryFn: () => api<DriverProfile>('/driver/me') },
    driverQueries,
  );
  return (
    <ProfileView
      driver={me.data ?? null}
      user={user}
      active={active}
      biometrics={biometrics}
      onBalance={nothing}
      onSecurity={nothing}
      onReputation={nothing}
      onSupport={nothing}
      onUpdated={me.refetch}
      onSharedAvatarUpdated={(avatarUrl) => updateUser({ avatarUrl })}
      onLogout={nothing}
    />
  );
}
const WorkingProfile = () => <Profile active />;

/** Doesn't wait for what the press starts, because its dialogs still have to be answered. */
async function press(text: string): Promise<void> {
  fireEvent.press(await screen.findByText(text));
}
const picturesOf = (email: string) => {
  const account = service.world.accounts.find(email);
  return [account?.driver?.picture, account?.picture].map(Boolean);
};

describe('a driver without a photo', () => {
  const email = 'sinfoto@example.com';
  beforeEach(async () => {
    await openScreen('home', Profile, { as: email });
    await screen.findByText('Foto requerida para operar');
    await screen.findByText('Cuenta verificada para operar');
  });

  async function takePhoto() {
    await press('Agregar foto de perfil');
    await press('Tomar foto');
  }

  test('takes one, which both modes then show', async () => {
    await takePhoto();
    await screen.findByText('Foto guardada');
    expect(picturesOf(email)).toEqual([true, true]);
    expect(screen.queryByText('Foto requerida para operar')).toBeNull();
  });

  test('keeps it as a driver if the passenger’s side fails', async () => {
    const warn = jest.spyOn(console, 'warn').mockImplementation();
    service.faults.next('/client/profile/avatar', { status: 500 });
    await takePhoto();
    await screen.findByText('Foto guardada en Conductor');
    expect(warn).toHaveBeenCalledTimes(1);
    warn.mockRestore();
    expect(picturesOf(email)).toEqual([true, false]);
  });

  test('is told that it is saved if only the answers were lost', async () => {
    for (const path of ['/driver/profile/photo', '/client/profile/avatar']) {
      service.faults.next(path, { lostAnswer: true });
    }
    await takePhoto();
    await screen.findByText('Foto guardada');
    expect(picturesOf(email)).toEqual([true, true]);
  });

  test('is told if nobody can see it', async () => {
    service.faults.next(/^\/uploads\//, { status: 404 });
    await takePhoto();
    await screen.findByText(/el servidor no puede publicarla \(404\)\.$/);
  });

  test('can’t send a photo that stays too large', async () => {
    picturesControls.nextJpegs('x'.repeat(900_001), 'x'.repeat(950_001));
    await takePhoto();
    await screen.findByText(/^No pudimos reducir suficientemente la foto/);
    expect(picturesOf(email)).toEqual([false, false]);
  });

  test('is told which permission is missing', async () => {
    picturesControls.setPermission('camera', 'blocked');
    await takePhoto();
    await screen.findByText('Permite el acceso a la cámara para tomar tu foto.');
  });

  test('can leave the camera without an error message', async () => {
    picturesControls.setChosen(null);
    await takePhoto();
    await waitFor(() => expect(screen.queryByText('Tomar foto')).not.toBeOnTheScreen());
    expect(screen.queryByText('No pudimos actualizar tu foto')).toBeNull();
    expect(picturesOf(email)).toEqual([false, false]);
  });
});

test('a photo is removed from both modes', async () => {
  await openScreen('home', Profile, { as: 'mixta@example.com' });
  await press('Actualizar foto de perfil');
  await press('Eliminar foto');
  await screen.findByText('Eliminar foto de perfil');
  service.faults.next('/driver/profile/photo', { lostAnswer: true });
  await press('Eliminar foto');
  await screen.findByText('Foto eliminada');
  expect(picturesOf('mixta@example.com')).toEqual([false, false]);
});

test('at work, the photo can’t be removed and the mode can’t be changed', async () => {
  const { path } = await openScreen('home', WorkingProfile, { as: 'mixta@example.com' });
  await press('Actualizar foto de perfil');
  await screen.findByText('Elegir de galería');
  expect(screen.queryByText('Eliminar foto')).toBeNull();
  await press('Cancelar');
  await waitFor(() => expect(screen.queryByText('Elegir de galería')).not.toBeOnTheScreen());

  await press('Cambiar a pasajero');
  await screen.findByText(/^Detén tu unidad antes/);
  expect(path()).toBe('/home');
});

test('a saved profile is no failure just because the answer was lost', async () => {
  await openScreen('home', Profile, { as: 'mixta@example.com' });
  await screen.findByText('Cuenta verificada para operar');
  await press('Editar datos');
  fireEvent.changeText(screen.getByLabelText('Correo electrónico'), ' Mixta2@Example.com');
  fireEvent.changeText(screen.getByLabelText('Ciudad'), 'Caripito ');
  service.faults.next('/driver/profile', { lostAnswer: true });
  passengerQueries.setQueryData(passengerKeys.profile, {});
  await press('Guardar cambios');
  await waitFor(() => expect(screen.queryByLabelText('Ciudad')).not.toBeOnTheScreen());
  expect(screen.queryByText('No pudimos guardar el perfil')).toBeNull();
  // The passenger's screens have some of the same fields, and must load them again.
  expect(passengerQueries.getQueryState(passengerKeys.profile)?.isInvalidated).toBe(true);
});

test('typed data survives a failed save, but not the next opening of the form', async () => {
  await openScreen('home', Profile, { as: 'mixta@example.com' });
  await screen.findByText('Cuenta verificada para operar');
  await press('Editar datos');
  expect(screen.getByLabelText('Documento')).toHaveProp('editable', false);
  fireEvent.changeText(screen.getByLabelText('Ciudad'), 'Caripito');
  service.faults.next('/driver/profile', { status: 503, message: 'Intenta más tarde.' });
  await press('Guardar cambios');
  await screen.findByText('Intenta más tarde.');
  await press('Entendido');
  await waitFor(() => expect(screen.getByLabelText('Ciudad')).toHaveDisplayValue('Caripito'));

  await waitFor(() => expect(screen.getByLabelText('Cerrar')).toBeEnabled());
  fireEvent.press(screen.getByLabelText('Cerrar'));
  await press('Editar datos');
  expect(screen.getByLabelText('Ciudad')).toHaveDisplayValue('Maturín');
});
