import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';

import { KeltoDriverThemeProvider } from '@/core/theme/KeltoDriverThemeProvider';
import { hapticsControls } from '@/device/haptics/index.simulated';
import { resetPhone } from '@/device/simulated/phone';

import { showKeltoActions, showKeltoAlert, showKeltoConfirm } from './dialogs';
import { KeltoModalProvider } from './KeltoModalProvider';

const start = () =>
  render(
    <KeltoDriverThemeProvider>
      <KeltoModalProvider>{null}</KeltoModalProvider>
    </KeltoDriverThemeProvider>,
  );

/** Asks a question without waiting for the answer, which is in `given` once it has come. */
function ask<T>(question: () => Promise<T>) {
  const answer: { given?: T } = {};
  act(() => {
    void question().then((given) => {
      answer.given = given;
    });
  });
  return answer;
}

const press = (text: string) => fireEvent.press(screen.getByText(text));
// Screen readers stay inside the dialog: its surroundings are hidden from them.
const pressBeside = () =>
  fireEvent.press(screen.getByTestId('dialog-veil', { includeHiddenElements: true }));

beforeEach(resetPhone);

test('only the confirming button says yes', async () => {
  start();
  const yes = ask(() => showKeltoConfirm({ title: '¿Salir?', confirmText: 'Salir' }));
  press('Salir');
  await waitFor(() => expect(yes.given).toBe(true));

  const no = ask(() => showKeltoConfirm({ title: '¿Salir?' }));
  pressBeside();
  await waitFor(() => expect(no.given).toBe(false));
});

test('a destructive question vibrates like an error, whatever its tone', async () => {
  start();
  const answer = ask(() =>
    showKeltoConfirm({ title: '¿Borrar?', tone: 'success', destructive: true }),
  );
  expect(hapticsControls.felt()).toEqual(['error']);
  press('Cancelar');
  await waitFor(() => expect(answer.given).toBe(false));
});

test('a repeated question is asked only once, and a newer one replaces the one that waits', async () => {
  start();
  const first = ask(() => showKeltoConfirm({ title: 'A' }));
  const repeated = ask(() => showKeltoConfirm({ title: ' A ' }));
  await waitFor(() => expect(repeated.given).toBe(false));

  const pushedAside = ask(() =>
    showKeltoActions({ title: 'B', actions: [{ id: 'b', text: 'B1' }] }),
  );
  const last = ask(() => showKeltoActions({ title: 'C', actions: [{ id: 'c', text: 'C1' }] }));
  await waitFor(() => expect(pushedAside.given).toBeNull());

  press('Confirmar');
  press('Cancelar'); // while it fades: neither a second answer nor one to the next question
  await screen.findByText('C');
  expect(first.given).toBe(true);
  expect(last.given).toBeUndefined();
  press('C1');
  await waitFor(() => expect(last.given).toBe('c'));
});

test('the end of the session closes an open question, even one that is just being answered', async () => {
  start();
  const open = ask(() => showKeltoConfirm({ title: '¿Llegaste?' }));
  const waiting = ask(() => showKeltoConfirm({ title: '¿Salir?' }));
  press('Confirmar');
  const notice = ask(() => showKeltoAlert({ title: 'Tu sesión venció', endsOthers: true }));
  await waitFor(() => expect([open.given, waiting.given]).toEqual([false, false]));
  expect(screen.queryByText('¿Llegaste?')).toBeNull();
  await act(() => new Promise((resolve) => void setTimeout(resolve, 300)));
  press('Entendido');
  await waitFor(() => expect(notice).toHaveProperty('given'));
  expect(screen.queryByText(/./)).toBeNull();
});

test('a question that can’t be shown decides nothing', async () => {
  const warning = jest.spyOn(console, 'warn').mockImplementation(() => undefined);
  expect(await showKeltoConfirm({ title: 'A' })).toBe(false);
  await showKeltoAlert({ title: 'A' });
  expect(warning).toHaveBeenCalledWith('KeltoModalProvider no está montado.');
  warning.mockRestore();
});
