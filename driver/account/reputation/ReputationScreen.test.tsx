import { fireEvent, screen, waitFor } from 'expo-router/testing-library';

import { motionControls } from '@/device/motion/index.simulated';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { ReputationScreen } from './ReputationScreen';

const service = serviceInTests();
beforeEach(() => motionControls.setReduced(true));

const answer = (data: unknown) => ({ body: JSON.stringify({ data }) });
const press = (name: string | RegExp) => fireEvent.press(screen.getByRole('button', { name }));

test('a passenger is rated, and a rating that is refused keeps its text', async () => {
  const waiting = [
    { id: 'uno', passengerName: 'Ana', destinationLabel: 'Tipuro' },
    { id: 'dos', passengerName: 'Luis' },
  ];
  service.faults.always('/driver/ratings/pending', answer(waiting));
  await openScreen('reputation', ReputationScreen, { as: 'conductor@example.com' });
  fireEvent.press(await screen.findByText('Ana'));
  press('2 estrellas');
  fireEvent.changeText(screen.getByLabelText('Comentario opcional'), 'Llegó tarde');
  press('Enviar calificación');
  await screen.findByText('No se pudo enviar');
  press('Entendido');
  expect(screen.getByLabelText('Comentario opcional').props.value).toBe('Llegó tarde');

  fireEvent.press(screen.getByText('Luis'));
  await screen.findByText('Calificar a Luis');
  screen.getByRole('button', { name: '5 estrellas', selected: true });
  expect(screen.getByLabelText('Comentario opcional').props.value).toBe('');
  await waitFor(() =>
    expect(screen.getByRole('button', { name: 'Enviar calificación' })).toBeEnabled(),
  );
  service.faults.next('/driver/ride-requests/dos/rate-passenger', { status: 200, ...answer({}) });
  press('Enviar calificación');
  await screen.findByText('Calificación enviada');
  expect(screen.queryByText('Calificar a Luis')).toBeNull();
});

test('a reputation that can’t be loaded shows why, and offers another try', async () => {
  service.faults.always('/driver/reputation', { status: 400, message: 'Ahora no.' });
  await openScreen('reputation', ReputationScreen, { as: 'conductor@example.com' });
  await screen.findByText('Ahora no.');
  service.faults.clear();
  press('Reintentar');
  await screen.findByText(/^NIVEL \d DE 6$/);
});
