import { fireEvent, screen, waitFor } from 'expo-router/testing-library';

import { linksControls } from '@/device/links/index.simulated';
import { motionControls } from '@/device/motion/index.simulated';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { LegalPage } from './LegalPage';

const service = serviceInTests();
beforeEach(() => motionControls.setReduced(true));

const STATUS = '/legal/status';
const MISSING = 'Revisar y aceptar términos vigentes';
const answer = (data: unknown) =>
  service.faults.next(STATUS, { body: JSON.stringify({ ok: true, data }) });
const open = () =>
  openScreen('passenger/(tabs)/profile/legal', LegalPage, { as: 'pasajera@example.com' });

test('missing terms can be accepted, and a failure keeps them open', async () => {
  answer([{ type: 'PASSENGER_TERMS', accepted: false }]);
  await open();
  fireEvent.press(await screen.findByRole('button', { name: MISSING }));
  fireEvent.press(await screen.findByRole('checkbox'));
  service.faults.next('/legal/accept', { status: 409, message: 'Hay una versión nueva.' });
  const accept = () => fireEvent.press(screen.getByRole('button', { name: 'Aceptar y continuar' }));
  accept();
  await screen.findAllByText('Hay una versión nueva.');
  await waitFor(() =>
    expect(screen.getByRole('button', { name: 'Aceptar y continuar' })).toBeEnabled(),
  );
  accept();
  await waitFor(() =>
    expect(screen.queryByRole('button', { name: MISSING })).not.toBeOnTheScreen(),
  );
  expect(screen.queryByText('Hay una versión nueva.')).toBeNull();
});

test.each([
  ['no list', null],
  ['a list without these terms', [{ type: 'DRIVER_TERMS', accepted: false }]],
])('with %s, the page doesn’t ask the passenger to accept anything', async (_, data) => {
  answer(data);
  await open();
  await waitFor(() => expect(service.faults.calls(STATUS)).toBeGreaterThan(0));
  expect(screen.queryByRole('button', { name: MISSING })).toBeNull();
  expect(screen.queryByText(/^No pudimos/)).toBeNull();
});

test('a document that can’t be opened is reported until another one opens', async () => {
  await open();
  linksControls.setMissing(['http']);
  fireEvent.press(screen.getByRole('link', { name: /^Política/ }));
  await screen.findByText('No pudimos abrir el documento. Intenta nuevamente.');
  linksControls.setMissing([]);
  fireEvent.press(screen.getByRole('link', { name: /^Términos/ }));
  await waitFor(() => expect(screen.queryByText(/^No pudimos/)).not.toBeOnTheScreen());
});
