import {
  act,
  fireEvent,
  render,
  screen,
  waitFor,
  within as inside,
} from '@testing-library/react-native';
import type { ReactNode } from 'react';
import { Text } from 'react-native';

import { KeltoDriverThemeProvider } from '@/core/theme/KeltoDriverThemeProvider';
import { resetPhone } from '@/device/simulated/phone';

import { DialogCard } from './DialogCard';
import { showKeltoConfirm } from './dialogs';
import { KeltoModalProvider } from './KeltoModalProvider';
import { Sheet } from './Sheet';

const shield = () => screen.queryByTestId('first-moment', { includeHiddenElements: true });
const within = (shown: ReactNode) => (
  <KeltoDriverThemeProvider>
    <KeltoModalProvider>{shown}</KeltoModalProvider>
  </KeltoDriverThemeProvider>
);
const start = (shown: ReactNode) => render(within(shown));

const ignore = () => {};
const WORDS = <Text>¿Seguro?</Text>;

beforeEach(resetPhone);

test.each([
  [
    'a card',
    <DialogCard key="card" title="Pago" onBack={ignore}>
      {WORDS}
    </DialogCard>,
  ],
  [
    'a sheet',
    <Sheet key="sheet" open title="Pago" onClose={ignore}>
      {WORDS}
    </Sheet>,
  ],
])('%s ignores touches until it can be read', async (_, shell) => {
  start(shell);
  await screen.findByText('¿Seguro?');
  expect(shield()).not.toBeNull();
  await waitFor(() => expect(shield()).not.toBeOnTheScreen());
});

test('a question ignores touches at first, and so does the next one in its place', async () => {
  start(null);
  act(() => void showKeltoConfirm({ title: 'Primera', confirmText: 'Sí' }));
  expect(shield()).not.toBeNull();
  await waitFor(() => expect(shield()).not.toBeOnTheScreen());
  act(() => void showKeltoConfirm({ title: 'Segunda', confirmText: 'Sí' }));
  fireEvent.press(screen.getByText('Cancelar'));
  await screen.findByText('Segunda');
  expect(shield()).not.toBeNull();
});

test('after a question is answered, a second tap doesn’t press what was below it', async () => {
  start(null);
  act(() => void showKeltoConfirm({ title: 'Primera', confirmText: 'Sí' }));
  await waitFor(() => expect(shield()).not.toBeOnTheScreen());
  fireEvent.press(screen.getByText('Sí'));
  await waitFor(() => expect(screen.queryByText('Primera')).not.toBeOnTheScreen());
  expect(shield()).not.toBeNull();
  await waitFor(() => expect(shield()).not.toBeOnTheScreen());
});

test('what was below a sheet ignores touches at first, once the sheet or its screen has closed', async () => {
  const sheet = (open: boolean) => (
    <Sheet open={open} title="Pago" onClose={ignore}>
      {WORDS}
    </Sheet>
  );
  const { rerender } = start(sheet(true));
  await waitFor(() => expect(shield()).not.toBeOnTheScreen());
  rerender(within(sheet(false)));
  expect(shield()).not.toBeNull();
  await waitFor(() => expect(shield()).not.toBeOnTheScreen());
  rerender(within(sheet(true)));
  await waitFor(() => expect(shield()).not.toBeOnTheScreen());
  rerender(within(null));
  expect(shield()).not.toBeNull();
});

test('a sheet below an answered question ignores touches at first', async () => {
  start(
    <Sheet open title="Opciones" onClose={ignore}>
      {WORDS}
    </Sheet>,
  );
  await waitFor(() => expect(shield()).not.toBeOnTheScreen());
  act(() => void showKeltoConfirm({ title: 'Pausar', confirmText: 'Sí' }));
  await waitFor(() => expect(shield()).not.toBeOnTheScreen());
  fireEvent.press(screen.getByText('Cancelar'));
  await waitFor(() => expect(screen.queryByText('Pausar')).not.toBeOnTheScreen());
  const sheet = screen.getByLabelText('Opciones');
  expect(inside(sheet).getByTestId('first-moment', { includeHiddenElements: true })).toBeTruthy();
});
