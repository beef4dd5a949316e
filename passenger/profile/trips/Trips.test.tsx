import { fireEvent, screen, waitFor } from 'expo-router/testing-library';

import { motionControls } from '@/device/motion/index.simulated';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { FavoriteDriversScreen } from '../drivers/FavoriteDrivers';
import { TripsScreen } from './Trips';

const service = serviceInTests();
const AS = { as: 'pasajera@example.com' };
const account = () => service.world.accounts.find(AS.as)!;
beforeEach(() => motionControls.setReduced(true));

test('removing a favourite driver changes all trips with them, and a failure is reported', async () => {
  const [driver] = account().favoriteDrivers;
  await openScreen('passenger/(tabs)/profile/trips', TripsScreen, AS);
  const [heart] = await screen.findAllByRole('button', { name: /^Quitar de favoritos/ });
  service.faults.next(`/client/favorite-drivers/${driver}`, { status: 409, message: 'Hoy no.' });
  fireEvent.press(heart!);
  await screen.findByText('Hoy no.');
  expect(account().favoriteDrivers).toContain(driver);

  await waitFor(() => expect(heart).toBeEnabled());
  service.faults.next(`/client/favorite-drivers/${driver}`, { lostAnswer: true });
  fireEvent.press(heart!);
  await waitFor(() =>
    expect(screen.queryByRole('button', { name: /^Quitar de favoritos/ })).not.toBeOnTheScreen(),
  );
  expect(account().favoriteDrivers).not.toContain(driver);
});

test('removing the last favourite driver leaves an empty page', async () => {
  await openScreen('passenger/(tabs)/profile/favorite-drivers', FavoriteDriversScreen, AS);
  fireEvent.press(await screen.findByRole('button', { name: /^Quitar de favoritos/ }));
  await screen.findByText('Sin conductores favoritos');
});

test('a page that was opened directly by its address leads back to the profile', async () => {
  const { leadsTo } = await openScreen('passenger/(tabs)/profile/trips', TripsScreen, {
    ...AS,
    neighbours: ['passenger/(tabs)/profile/index'],
  });
  fireEvent.press(await screen.findByRole('button', { name: 'Volver' }));
  await leadsTo('/passenger/profile');
});
