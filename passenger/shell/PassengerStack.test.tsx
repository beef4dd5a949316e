import { render } from '@testing-library/react-native';
import { ExpoRoot, router, useLocalSearchParams } from 'expo-router';
import { act, fireEvent, getMockContext, screen } from 'expo-router/testing-library';
import { Text } from 'react-native';

import { PassengerStack } from './PassengerStack';

test('a retry opens the same screen again, and the one behind it is still there', async () => {
  const log = jest.spyOn(console, 'error').mockImplementation(() => undefined);
  let isBroken = true;
  function Trip() {
    const { id } = useLocalSearchParams();
    if (isBroken) throw new TypeError();
    return <Text>{`Viaje ${id}`}</Text>;
  }
  const routes = { _layout: PassengerStack, index: () => <Text>Inicio</Text>, agenda: Trip };
  process.env.EXPO_ROUTER_IMPORT_MODE = 'sync';
  render(<ExpoRoot context={getMockContext(routes)} location="/" />);
  act(() => router.push('/agenda?id=7'));
  isBroken = false;
  fireEvent.press(await screen.findByText('Reintentar pantalla'));
  await screen.findByText('Viaje 7');
  act(() => router.back());
  await screen.findByText('Inicio');
  expect(screen.queryByText('Viaje 7')).toBeNull();
  log.mockRestore();
});
