import { act, fireEvent, screen, waitFor } from 'expo-router/testing-library';
import type { ComponentType } from 'react';

import { confirmCharge, raiseCharge } from '@/backend/fares/fareCharges';
import { appStateControls } from '@/device/app-state/index.simulated';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';
import { signInAs } from '@/testing/signInAs';

import { answerFare } from './answerFare';
import { formatChargeUsd, readPendingFare } from './fareCharge';
import { FareConfirmation } from './FareConfirmation';

const service = serviceInTests();

const WALLET = 'wallet/cuenta-pasajera';
const balance = () => service.world.ledger.balance(WALLET);

async function askFor(cents: number, Tabs: ComponentType = FareConfirmation) {
  const { world } = service;
  const unit = world.units.get('unidad-mixta')!;
  const { id } = raiseCharge(world, { accountId: 'cuenta-pasajera', unit, cents });
  await openScreen('passenger/index', Tabs, { as: 'pasajera@example.com' });
  await screen.findByText('Confirma tu pasaje');
  return `/client/fare-charges/${id}/confirm`;
}
const button = (name: string) => screen.getByRole('button', { name });
const press = (name: string) => fireEvent.press(button(name));

test('a fare whose answer is lost is paid once, and reported as paid', async () => {
  const before = balance();
  const path = await askFor(75);
  service.faults.next(path, { lostAnswer: true });
  // The connection may also bring half an answer, and then a refusal that isn't about the charge.
  service.faults.next(path, { body: '{"ok":' });
  service.faults.next(path, { status: 403 });
  press('Confirmar pago');
  press('Confirmar pago');
  await screen.findByText('PAGO EXITOSO', {}, { timeout: 10_000 });
  expect(service.faults.calls(path)).toBe(4);
  expect(balance()).toBe(before - 83);

  press('Continuar');
  await waitFor(() => expect(screen.queryByText('PAGO EXITOSO')).not.toBeOnTheScreen());
  expect(screen.queryByText('Confirma tu pasaje')).toBeNull();
});

test('yesterday’s payment doesn’t hide the fare that is asked for this morning', async () => {
  await askFor(75);
  press('Confirmar pago');
  await screen.findByText('PAGO EXITOSO');
  await act(async () => appStateControls.set('background'));
  const { now } = Date;
  const night = 12 * 3_600_000;
  await service.clock.advance(night);
  Date.now = () => now() + night;
  const unit = service.world.units.get('unidad-mixta')!;
  raiseCharge(service.world, { accountId: 'cuenta-pasajera', unit, cents: 50 });
  await act(async () => appStateControls.set('active'));
  Date.now = now;
  await screen.findByText('Confirma tu pasaje');
});

test('a fare that nobody answered yesterday isn’t reported as expired this morning', async () => {
  const { world, clock, faults } = service;
  const unit = world.units.get('unidad-mixta')!;
  raiseCharge(world, { accountId: 'cuenta-pasajera', unit, cents: 75 });
  await clock.advance(50_000);
  await openScreen('passenger/index', FareConfirmation, { as: 'pasajera@example.com' });
  await screen.findByText('Confirma tu pasaje');
  const { now } = Date;
  Date.now = () => now() + 12 * 3_600_000;
  faults.always('/client/fare-charges/pending', { delayMs: 13_000 });
  await waitFor(() => expect(screen.queryByText('Confirma tu pasaje')).not.toBeOnTheScreen(), {
    timeout: 12_000,
  });
  expect(screen.queryByText('SOLICITUD VENCIDA')).toBeNull();
  Date.now = now;
}, 30_000);

test('a late confirmation pays nothing: the service decides, not the phone’s clock', async () => {
  const before = balance();
  const path = await askFor(75);
  service.faults.next(path, { status: 503 });
  press('Confirmar pago');
  await waitFor(() => expect(service.faults.calls(path)).toBe(1));
  await act(() => service.clock.advance(61_000));
  await screen.findByText('SOLICITUD VENCIDA', {}, { timeout: 10_000 });
  expect(balance()).toBe(before);
});

test('with a second set of tabs on top of the first, only one question is asked', async () => {
  const TwoTabs = () => (
    <>
      <FareConfirmation />
      <FareConfirmation />
    </>
  );
  await askFor(75, TwoTabs);
  press('Rechazar');
  await screen.findByText('PAGO RECHAZADO');
});

test('a passenger who refuses a fare that another phone has just paid is told that it is paid', async () => {
  await askFor(75);
  const charge = service.world.charges.all().find(({ status }) => status === 'PENDING')!;
  confirmCharge(service.world, charge);
  press('Rechazar');
  await screen.findByText('PAGO EXITOSO');
});

test('a fare beyond the balance can only be refused', async () => {
  const before = balance();
  await askFor(1_000_000);
  screen.getByText('Saldo insuficiente');
  expect(button('Confirmar pago')).toBeDisabled();
  press('Rechazar');
  await screen.findByText('PAGO RECHAZADO');
  expect(balance()).toBe(before);
});

// Keep this test after all others that open a screen: its clock changes the phone's idea of the
// service's time.
test('a fare that gets no more answers is reported as unclear, never as failed', async () => {
  const path = await askFor(75);
  service.faults.always(path, { lostAnswer: true });
  press('Confirmar pago');
  await waitFor(() => expect(service.faults.calls(path)).toBe(1));
  const { now } = performance;
  performance.now = () => 20 * Date.now();
  await screen.findByText(/^No sabemos si el pago llegó a hacerse/, {}, { timeout: 10_000 });
  performance.now = now;
  screen.getByText('PAGO SIN CONFIRMAR');
});

test('a fare whose answer was lost is reported as paid once the pocketed phone is used again', async () => {
  await signInAs('pasajera@example.com');
  const { world } = service;
  const unit = world.units.get('unidad-mixta')!;
  const { id } = raiseCharge(world, { accountId: 'cuenta-pasajera', unit, cents: 75 });
  const path = `/client/fare-charges/${id}/confirm`;
  service.faults.next(path, { lostAnswer: true });
  // A phone that has just been woken has no connection for a moment.
  service.faults.next(path, { status: 503 });
  const answer = answerFare(id, true);
  await waitFor(() => expect(service.faults.calls(path)).toBe(1));
  const { now } = performance;
  performance.now = () => now() + 60_000;
  expect(await answer).toMatchObject({ status: 'CONFIRMED' });
  performance.now = now;
});

test.each([
  [{ totalUsd: 3, totalUsdCents: 250 }, '3.00'],
  [{ totalUsd: null, totalUsdCents: 250 }, '2.50'],
  [{ totalUsd: null, totalUsdCents: null, totalAmountVes: 730, exchangeRate: 36.5 }, '20.00'],
  [{ totalAmountVes: 730, exchangeRate: 0 }, '0.00'],
])('%j is $%s', (charge, usd) => {
  expect(formatChargeUsd(charge as never)).toBe(usd);
});

test.each([
  [null, false],
  [{ charge: { id: 'a', totalAmountVes: 5, status: 'PENDING' } }, true],
  [{ id: 'a', totalAmountVes: 5 }, true],
  [{ id: 'a', totalAmountVes: 0 }, false],
  [{ totalAmountVes: 5 }, false],
  [{ id: 'a', totalAmountVes: 5, status: 'CONFIRMED' }, false],
])('%j waits for the passenger: %s', (answer, waits) => {
  expect(readPendingFare(answer as never) !== null).toBe(waits);
});
