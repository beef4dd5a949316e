/*
 * Checks the WhatsApp screen against a simulated service: which alerts each role is offered, and
 * the whole way from code to link and back. The link itself is made by changing the account in
 * `service.world`, as the chat's side isn't part of the screen.
 */
import { fireEvent, screen, waitFor } from 'expo-router/testing-library';

import { motionControls } from '@/device/motion/index.simulated';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { WhatsApp } from './WhatsApp';

const service = serviceInTests();
beforeEach(() => motionControls.setReduced(true));

const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));

// `ticked` lists the checkboxes in order, so its length also says how many are shown: an account
// with both roles gets two, the passenger one ticked.
test.each([
  ['pasajera@example.com', [true]],
  ['mixta@example.com', [true, false]],
  ['conductor@example.com', [false]],
])('%s can choose only the alerts for their roles', async (as, ticked) => {
  await openScreen('whatsapp', WhatsApp, { as });
  await screen.findByText('¿Qué deseas habilitar?');
  const boxes = screen.getAllByRole('checkbox');
  expect(boxes.map(({ props }) => props.accessibilityState.checked)).toEqual(ticked);
  const button = screen.getByRole('button', { name: 'Generar código de vinculación' });
  expect(button.props.accessibilityState.disabled).toBe(!ticked.includes(true));
});

test('an account is linked by a code and unlinked in two steps, although the response is lost', async () => {
  await openScreen('whatsapp', WhatsApp, { as: 'pasajera@example.com' });
  await screen.findByText('¿Qué deseas habilitar?');
  press('Generar código de vinculación');
  await screen.findByText(/^VINCULAR \d{6}$/);

  const account = service.world.accounts.find('pasajera@example.com')!;
  // This takes the place of sending the code in the chat. The screen learns of it through the
  // update button pressed next.
  service.world.accounts.update(account, {
    whatsApp: { rideAlerts: true, driverAlerts: false, linkedAt: 0 },
  });
  press('Ya envié el código · Actualizar');
  await screen.findByText('Viajes de pasajero: Sí · Alertas de conductor: No');

  press('Desvincular WhatsApp');
  // The first press only asks for confirmation, so the account must still be linked.
  expect(account.whatsApp).not.toBeNull();
  service.faults.next('/whatsapp/link', { lostAnswer: true });
  press('Confirmar desvinculación');
  await screen.findByText('¿Qué deseas habilitar?');
  // The code from before the link must not come back with the form.
  expect(screen.queryByText(/^VINCULAR/)).toBeNull();
  await waitFor(() => expect(screen.queryByRole('alert')).not.toBeOnTheScreen());
});
