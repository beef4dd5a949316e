import { fireEvent, screen, waitFor } from 'expo-router/testing-library';

import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { SavedPlacesScreen } from './SavedPlaces';

const service = serviceInTests();
const shield = () => screen.queryByTestId('first-moment', { includeHiddenElements: true });

test('a second tap after removing a place doesn’t remove the next one, which has moved there', async () => {
  await openScreen('passenger/favorites', SavedPlacesScreen, { as: 'pasajera@example.com' });
  const remove = await screen.findByRole('button', { name: 'Eliminar Casa' });
  await waitFor(() => expect(shield()).not.toBeOnTheScreen());
  fireEvent.press(remove);
  await waitFor(() => expect(screen.queryByText('Casa')).not.toBeOnTheScreen());
  expect(shield()).toBeOnTheScreen();
  const { savedPlaces } = service.world.accounts.find('pasajera@example.com')!;
  expect(savedPlaces.map(({ label }) => label)).toEqual(['Trabajo', 'Universidad']);
});
