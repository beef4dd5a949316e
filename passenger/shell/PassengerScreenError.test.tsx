import { fireEvent, render, screen, waitFor } from '@testing-library/react-native';

import { PassengerScreenError } from './PassengerScreenError';

test('a screen that fails again offers another try and never shows its inner words', async () => {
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
