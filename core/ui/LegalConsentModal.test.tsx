/*
 * Tests the consent dialog in two ways against a simulated service. The first tests mount it
 * directly with an `onAccept` of their own; the others mount `ConsentQuestions` and let an API
 * call wrapped in `withTerms` bring the dialog up. Failures and delays are planted with
 * `service.faults` before the request they should hit.
 */
import { fireEvent, render, screen, waitFor } from '@testing-library/react-native';

import { signIn as signInElsewhere } from '@/backend/testing/people';
import { api } from '@/core/api/client';
import { withTerms } from '@/core/session/terms';
import { TOKEN_KEY } from '@/core/storage/keys';
import { setStoredItem } from '@/core/storage/secureItems';
import { KeltoDriverThemeProvider } from '@/core/theme/KeltoDriverThemeProvider';
import { pause } from '@/core/tools/pause';
import { serviceInTests } from '@/testing/serviceInTests';

import { ConsentQuestions } from './ConsentQuestions';
import { LegalConsentModal } from './LegalConsentModal';

const service = serviceInTests();

function open(onAccept: (consent: object) => Promise<void> = async () => undefined) {
  render(
    <KeltoDriverThemeProvider>
      <LegalConsentModal visible type="PASSENGER_TERMS" onClose={jest.fn()} onAccept={onAccept} />
    </KeltoDriverThemeProvider>,
  );
}

/**
 * The checkbox is rendered only once the document has loaded, so finding it also waits for the
 * loading.
 */
const tick = () => screen.findByRole('checkbox');

test('the accepted terms are the ones that were shown, and they stay open after a failure', async () => {
  // Fails once, then succeeds. The second press reaches `onAccept` only if the box is still ticked
  // and the button is no longer busy.
  const onAccept = jest
    .fn<Promise<void>, [object]>()
    .mockRejectedValueOnce(new Error('Hoy no.'))
    .mockResolvedValueOnce();
  open(onAccept);
  fireEvent.press(await tick());
  fireEvent.press(screen.getByText('Aceptar y continuar'));
  expect(await screen.findByText('Hoy no.')).toBeTruthy();
  fireEvent.press(screen.getByText('Aceptar y continuar'));
  await waitFor(() => expect(onAccept).toHaveBeenCalledTimes(2));
  expect(onAccept).toHaveBeenLastCalledWith({
    type: 'PASSENGER_TERMS',
    version: expect.stringMatching(/./),
    sha256: expect.stringMatching(/^[\da-f]{64}$/),
    accepted: true,
  });
});

test('after reading the privacy policy, the user must tick the box again', async () => {
  open();
  fireEvent.press(await tick());
  fireEvent.press(screen.getByText('Consultar Política de Privacidad'));
  await screen.findByText('Política de privacidad');
  fireEvent.press(screen.getByText('Volver a los términos'));
  expect(await screen.findByRole('checkbox', { checked: false })).toBeTruthy();
});

test('an incomplete document can be loaded again', async () => {
  // A successful reply that lacks, among other things, the `sha256` that a consent must contain.
  service.faults.next('/legal/documents/PASSENGER_TERMS', {
    body: '{"ok":true,"data":{"type":"PASSENGER_TERMS","version":"1","text":"Nada"}}',
  });
  open();
  expect(await screen.findByText('No pudimos cargar el documento completo.')).toBeTruthy();
  fireEvent.press(screen.getByText('Reintentar'));
  expect(await tick()).toBeTruthy();
});

describe('an action that needs new terms', () => {
  // The token must be stored before `act` runs, because its request is made as this user.
  const signIn = async () => {
    const { token } = await signInElsewhere(service, 'postulante');
    await setStoredItem(TOKEN_KEY, token);
    render(
      <KeltoDriverThemeProvider>
        <ConsentQuestions />
      </KeltoDriverThemeProvider>,
    );
  };
  // The planted 428 hits one request only, so the repeat after acceptance gets the real answer.
  const act = () => {
    service.faults.next('/auth/me', { status: 428, message: 'Acepta los términos.' });
    return withTerms('DRIVER_TERMS', () => api('/auth/me'));
  };

  test('runs again once they are accepted', async () => {
    await signIn();
    // Not awaited here: the promise settles only after the dialog has been answered.
    const answer = act();
    fireEvent.press(await tick());
    fireEvent.press(screen.getByText('Aceptar y continuar'));
    expect(await answer).toMatchObject({ email: 'postulante@example.com' });
    expect(await api('/legal/status')).toContainEqual(
      expect.objectContaining({ type: 'DRIVER_TERMS', accepted: true }),
    );
  });

  test('fails with the service’s message if they are refused', async () => {
    await signIn();
    // The `catch` is attached at once, so the rejection is handled even while the test is still
    // busy with the dialog.
    const failure = act().catch((error: Error) => error.message);
    fireEvent.press(await screen.findByLabelText('Cerrar'));
    expect(await failure).toBe('Acepta los términos.');
  });

  test('still asks if an earlier acceptance arrives late', async () => {
    await signIn();
    const former = act().catch((error: Error) => error.message);
    fireEvent.press(await tick());
    service.faults.next('/legal/accept', { delayMs: 10_000 });
    fireEvent.press(screen.getByText('Aceptar y continuar'));
    // Close only when the acceptance is already on its way, or there would be no late answer to
    // test.
    await waitFor(() => expect(service.faults.calls('/legal/accept')).toBe(1));
    fireEvent.press(screen.getByLabelText('Cerrar'));
    expect(await former).toBe('Acepta los términos.');

    const answer = act();
    await tick();
    await service.clock.advance(10_000);
    // Gives the late answer time to take effect. Had it closed the second question, the box below
    // would not be found.
    await waitFor(() => pause(200));
    fireEvent.press(await tick());
    fireEvent.press(screen.getByText('Aceptar y continuar'));
    expect(await answer).toMatchObject({ email: 'postulante@example.com' });
  });
});
