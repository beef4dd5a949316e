/*
 * Exercises the favourite-vehicle hook through a tiny component on a signed-in screen, against a
 * local service, and checks separately the plain function that marks a list. The service is
 * started once and shared by both tests, while the simulated phone is reset before each. The query
 * cache is cleared before the service stops.
 */
import { fireEvent, screen } from 'expo-router/testing-library';
import { Text } from 'react-native';

import type { Service } from '@/backend/service';
import { passengerQueries } from '@/core/data/queryClient';
import { useAuth } from '@/core/session/AuthProvider';
import { resetPhone } from '@/device/simulated/phone';
import { startLocalService } from '@/testing/localService';
import { openScreen } from '@/testing/openScreen';

import { QueryProvider } from './QueryProvider';
import { applyFavoriteUnits, useFavoriteUnits } from './useFavoriteUnits';

let service: Service;
beforeAll(async () => {
  service = await startLocalService();
});
afterAll(() => {
  passengerQueries.clear(); // its timers would outlive the tests
  return service.stop();
});
beforeEach(resetPhone);

function Star() {
  const { isFavorite, toggle, query } = useFavoriteUnits();
  const active = isFavorite('unidad-mixta');
  if (!query.data) return null;
  return (
    <Text onPress={() => toggle.mutate({ unitId: 'unidad-mixta', active })}>
      {active ? 'Favorita' : 'Guardar'}
    </Text>
  );
}
/**
 * `Star` mounts only once there is a user, so its hook doesn't run before `signIn`.
 */
const Screen = () => <QueryProvider>{useAuth().user && <Star />}</QueryProvider>;

test('a vehicle becomes a favourite and stops being one', async () => {
  const { signIn } = await openScreen('passenger', Screen, { neighbours: [] });
  await signIn('sinfoto@example.com');
  fireEvent.press(await screen.findByText('Guardar'));
  fireEvent.press(await screen.findByText('Favorita'));
  await screen.findByText('Guardar');
});

test('marks the units of a list and leaves the list alone', () => {
  // The last unit has no id, so it can match nothing in the set and must come out as `false`, not
  // `undefined`.
  const units = [{ id: 'a' }, { id: 'b' }, {}];
  expect(applyFavoriteUnits(units, new Set(['b'])).map(({ isFavorite }) => isFavorite)).toEqual([
    false,
    true,
    false,
  ]);
  // The input object must not have gained an `isFavorite` key.
  expect(units[1]).toEqual({ id: 'b' });
});
