/*
 * Exercises the dialog queue through the public `KeltoAlert` calls and a rendered provider, as a
 * screen would use it. The cases cover the order of dialogs, withdrawal, and which callback runs
 * for a button or for a tap on the veil. Closing takes time, so the tests wait for the old title
 * to go before they check the outcome.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { Text } from 'react-native';

import { motionControls } from '@/device/motion/index.simulated';
import { resetPhone } from '@/device/simulated/phone';

import { KeltoThemeProvider } from '../KeltoThemeProvider';
import { KeltoAlert } from './KeltoAlert';
import { KeltoModalProvider } from './KeltoModalProvider';

// Each test mounts a new provider, so it starts with an empty queue.
beforeEach(() => {
  resetPhone();
  motionControls.setReduced(false);
  render(
    <KeltoThemeProvider>
      <KeltoModalProvider>
        <Text>Pantalla</Text>
      </KeltoModalProvider>
    </KeltoThemeProvider>,
  );
});

/**
 * `act` applies the state change before the next line runs. `void` drops the function that `alert`
 * returns, so that `act` gets no result.
 */
const ask = (...request: Parameters<typeof KeltoAlert.alert>) =>
  act(() => void KeltoAlert.alert(...request));
const press = (text: string) => fireEvent.press(screen.getByText(text));
// The area around the dialog is hidden from screen readers, which keeps them inside the dialog.
const pressBeside = () =>
  fireEvent.press(screen.getByTestId('dialog-veil', { includeHiddenElements: true }));

test('dialogs appear one after another, even if an answer opens a new one', async () => {
  // This alert is raised while 'Segunda' already waits, so it must come third.
  const onPress = jest.fn(() => KeltoAlert.alert('Tercera'));
  ask('Primera', 'Con texto', [{ text: 'Seguir', onPress }]);
  ask('Segunda');
  expect(screen.queryByText('Segunda')).toBeNull();

  press('Seguir');
  press('Seguir'); // a second tap while the dialog is closing does nothing
  expect(await screen.findByText('Segunda')).toBeTruthy();
  expect(onPress).toHaveBeenCalledTimes(1);

  press('Entendido');
  expect(await screen.findByText('Tercera')).toBeTruthy();
  press('Entendido');
  await waitFor(() => expect(screen.queryByText('Tercera')).not.toBeOnTheScreen());
});

test('a withdrawn dialog closes, and the next one appears', async () => {
  let takeBack = () => {};
  const onPress = jest.fn();
  // Both alerts are raised in one batch, so the second waits behind the first when that is
  // withdrawn.
  act(() => {
    takeBack = KeltoAlert.alert('¿Todavía?', undefined, [{ text: 'Sí', onPress }]);
    KeltoAlert.alert('Después');
  });
  act(takeBack);
  expect(screen.queryByText('¿Todavía?')).toBeNull();
  press('Entendido');
  await waitFor(() => expect(screen.queryByText('Después')).not.toBeOnTheScreen());
  expect(onPress).not.toHaveBeenCalled();
});

test('a tap outside the dialog closes it only if it may be left unanswered', async () => {
  const onDismiss = jest.fn();
  ask('Obligatoria', undefined, [{ text: 'Sí' }], { cancelable: false, onDismiss });
  pressBeside();
  press('Sí');
  await waitFor(() => expect(screen.queryByText('Obligatoria')).not.toBeOnTheScreen());
  expect(onDismiss).not.toHaveBeenCalled();

  const onPress = jest.fn();
  // The tap on the veil must report a dismissal and not stand in for the cancel button.
  ask('Libre', undefined, [{ text: 'No', style: 'cancel', onPress }], { onDismiss });
  pressBeside();
  await waitFor(() => expect(onDismiss).toHaveBeenCalledTimes(1));
  expect(onPress).not.toHaveBeenCalled();
});
