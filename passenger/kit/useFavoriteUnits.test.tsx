import { fireEvent, screen } from 'expo-router/testing-library';
import { Text } from 'react-native';

import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { applyFavoriteUnits, useFavoriteUnits } from './useFavoriteUnits';

serviceInTests();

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

test('a vehicle can be added to the favourites and removed again', async () => {
  await openScreen('passenger/(tabs)/index', Star, { as: 'sinfoto@example.com' });
  fireEvent.press(await screen.findByText('Guardar'));
  fireEvent.press(await screen.findByText('Favorita'));
  await screen.findByText('Guardar');
});

test('the favourites in a list are marked in a copy of it', () => {
  const units = [{ id: 'a' }, { id: 'b' }, {}];
  expect(applyFavoriteUnits(units, new Set(['b'])).map(({ isFavorite }) => isFavorite)).toEqual([
    false,
    true,
    false,
  ]);
  expect(units[1]).toEqual({ id: 'b' });
});
