import { fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { Try } from 'expo-router/build/views/Try';

import { PassengerScreenError } from './PassengerScreenError';

test('a screen that fails again can be retried, and never shows the technical message', async () => {
  const log = jest.spyOn(console, 'error').mockImplementation(() => undefined);
  const retry = jest.fn().mockRejectedValueOnce(new Error()).mockResolvedValue(undefined);
  render(<PassengerScreenError error={new TypeError('x of undefined')} retry={retry} />);
  expect(screen.getByText('Diagnóstico: TypeError')).toBeTruthy();
  expect(screen.queryByText(/undefined/)).toBeNull();

  fireEvent.press(screen.getByText('Reintentar pantalla'));
  fireEvent.press(screen.getByText('Reintentando…'));
  await screen.findByText(/No pudimos reabrir/);
  expect(retry).toHaveBeenCalledTimes(1);
  fireEvent.press(screen.getByText('Reintentar pantalla'));
  expect(screen.queryByText(/No pudimos reabrir/)).toBeNull();
  await waitFor(() => expect(screen.getByText('Reintentar pantalla')).toBeTruthy());
  log.mockRestore();
});

test('a screen that throws again after a retry is reported as failed again', async () => {
  const log = jest.spyOn(console, 'error').mockImplementation(() => undefined);
  const Broken = () => {
    throw new TypeError();
  };
  render(
    <Try catch={PassengerScreenError}>
      <Broken />
    </Try>,
  );
  expect(screen.queryByText(/No pudimos reabrir/)).toBeNull();
  fireEvent.press(screen.getByText('Reintentar pantalla'));
  await screen.findByText(/No pudimos reabrir/);
  log.mockRestore();
});
