import { fireEvent, render, screen, waitFor } from '@testing-library/react-native';

import { KeltoDriverThemeProvider } from '@/core/theme/KeltoDriverThemeProvider';
import { serviceInTests } from '@/testing/serviceInTests';

import { LegalConsentModal } from './LegalConsentModal';

const service = serviceInTests();

function open(onAccept: (consent: object) => Promise<void> = async () => undefined) {
  render(
    <KeltoDriverThemeProvider>
      <LegalConsentModal visible type="PASSENGER_TERMS" onClose={jest.fn()} onAccept={onAccept} />
    </KeltoDriverThemeProvider>,
  );
}

const tick = () => screen.findByRole('checkbox');

test('the terms are accepted as they were read, and a refusal keeps them open', async () => {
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

test('who comes back from the privacy policy ticks anew', async () => {
  open();
  fireEvent.press(await tick());
  fireEvent.press(screen.getByText('Consultar Política de Privacidad'));
  await screen.findByText('Política de privacidad');
  fireEvent.press(screen.getByText('Volver a los términos'));
  expect(await screen.findByRole('checkbox', { checked: false })).toBeTruthy();
});

test('an incomplete document can be asked for again', async () => {
  service.faults.next('/legal/documents/PASSENGER_TERMS', {
    body: '{"ok":true,"data":{"type":"PASSENGER_TERMS","version":"1","text":"Nada"}}',
  });
  open();
  expect(await screen.findByText('No pudimos cargar el documento completo.')).toBeTruthy();
  fireEvent.press(screen.getByText('Reintentar'));
  expect(await tick()).toBeTruthy();
});
