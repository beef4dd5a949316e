/*
 * Tests recharging through the real wallet screen against a simulated service, then the pure rules
 * on their own. The screen tests press buttons as a passenger would, while the helpers look into
 * the service's world to check orders and money. Faults and clock changes are set on that service
 * just before the step they should affect. The tables at the end pin down the limits, rounding and
 * expiry.
 */
import { router } from 'expo-router';
import { act, fireEvent, screen, waitFor } from 'expo-router/testing-library';

import { payOrder } from '@/backend/orders/orders';
import { clipboardControls } from '@/device/clipboard/index.simulated';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { WalletScreen } from '../WalletScreen';
import {
  amountIssue,
  formatClock,
  openRecharge,
  presetAmounts,
  readAmount,
  swapCurrency,
} from './rechargeRules';

const service = serviceInTests();

/**
 * Must be the same path that useRecharge posts to, because faults are matched to requests by it.
 */
const ORDERS = '/client/recharge-orders';
/**
 * In cents: the $10 recharge below adds 1000.
 */
const balance = () => service.world.ledger.balance('wallet/cuenta-pasajera');
const orders = () =>
  service.world.ordersOf('cuenta-pasajera').filter(({ purpose }) => purpose === 'RECHARGE');
/**
 * Sorting in place is harmless here, since the filter in orders has already made a new array. It
 * needs at least one order to exist.
 */
const newest = () => orders().sort((a, b) => b.createdAt - a.createdAt)[0]!;

const press = (name: string | RegExp) => fireEvent.press(screen.getByRole('button', { name }));
/**
 * Longer than the slowest poll of an order, which comes every 5 seconds, so that a change in the
 * service has time to reach the screen.
 */
const SLOW = { timeout: 8000 };

/**
 * Accepts both texts, because the button's wording depends on the wallet's state.
 */
async function openSheet(options = {}) {
  await openScreen('passenger/wallet', WalletScreen, { as: 'pasajera@example.com', ...options });
  fireEvent.press(await screen.findByText(/^(Recargar saldo|Consultar recarga)$/));
}

test('an order whose answer was lost is found again, and its money credited once', async () => {
  const before = balance();
  const count = orders().length;
  await openSheet();
  // The service creates the order but the app gets no answer. The app then loads the summary again
  // and adopts its last order, whose id differs from the one known before.
  service.faults.next(ORDERS, { lostAnswer: true });
  press('Continuar');
  await screen.findByText('Esperando pago');
  expect(screen.queryByText(/No pudimos conectar/)).toBeNull();
  // Exactly one more: the recovery must find the first order, not create a second.
  expect(orders()).toHaveLength(count + 1);
  press('Copiar todos los datos de recarga');
  await screen.findByText('Datos copiados');
  // The form starts with $10, which is 365,00 at the rate of 36.5.
  expect(clipboardControls.content()).toContain('Monto exacto: Bs. 365,00\nOrden: KP-');

  act(() => payOrder(service.world, newest()));
  await screen.findByText('¡Saldo acreditado!', {}, SLOW);
  press('Ver mi saldo');
  await waitFor(() => expect(screen.queryByText('¡Saldo acreditado!')).not.toBeOnTheScreen());
  expect(balance()).toBe(before + 1000);
  fireEvent.press(screen.getByText('Recargar saldo'));
  await screen.findByText('Monto a recargar');
});

test('a reported payment is in review, even if the answer to the report was lost', async () => {
  await openSheet();
  press('Continuar');
  fireEvent.press(await screen.findByText('Reportar pago'));
  // Three characters, one fewer than the minimum, so the report is refused before anything is
  // sent.
  fireEvent.changeText(screen.getByPlaceholderText('Referencia'), '123');
  press('Enviar');
  await screen.findByText('Ingresa una referencia válida.');
  fireEvent.changeText(screen.getByPlaceholderText('Referencia'), '12345678');
  fireEvent.changeText(screen.getByPlaceholderText('Banco de origen'), '0102');
  // Set only now because the path needs the id of the order just created, and so that the fault
  // meets the valid report.
  service.faults.next(`${ORDERS}/${newest().id}/report`, { lostAnswer: true });
  press('Enviar');
  // The error appears first. Polling then finds the order in review, a status that differs from
  // the cached one, and that clears the error.
  await screen.findByText(/No pudimos conectar/);
  await screen.findByText(/^Recibimos los datos del pago/, {}, SLOW);
  expect(screen.queryByText(/No pudimos conectar/)).toBeNull();
  expect(newest().report).toMatchObject({ reference: '12345678', senderPhone: '' });
});

test('a cancelled order makes room for another one, and an expired one says so', async () => {
  await openSheet();
  press('Continuar');
  fireEvent.press(await screen.findByText('Cancelar orden'));
  screen.getByText('¿Cancelar esta orden?');
  // The link in the order's view and the dialog's button have the same name. The dialog is
  // rendered last, so the last match is the one that confirms.
  fireEvent.press(screen.getAllByRole('button', { name: 'Cancelar orden' }).at(-1)!);
  await screen.findByText('Monto a recargar');
  expect(newest().status).toBe('CANCELLED');

  press('$5');
  press('Continuar');
  // $5 at 36.5 bolívares each.
  await screen.findByText('Bs. 182,50');
  await act(() => service.clock.advance(16 * 60_000));
  await screen.findByText('Orden vencida', {}, SLOW);
  press('Nueva recarga');
  await screen.findByText('Monto a recargar');
});

test('a transfer that arrives after the order has expired is reported in its place', async () => {
  await openSheet();
  press('Continuar');
  await screen.findByText('Esperando pago');
  await act(() => service.clock.advance(16 * 60_000));
  // This chip needs the status EXPIRED from the service, whereas "Orden vencida" can already
  // appear from the local clock. Waiting for it makes sure that the payment arrives while an
  // expired order is being polled.
  await screen.findByText('VENCIDA', {}, SLOW);
  payOrder(service.world, newest());
  await screen.findByText('¡Saldo acreditado!', {}, SLOW);
});

test('the open sheet shows the credited money although another screen covers the wallet', async () => {
  await openSheet({ neighbours: ['passenger/profile'] });
  press('Continuar');
  await screen.findByText('Esperando pago');
  act(() => router.push('/passenger/profile'));
  payOrder(service.world, newest());
  // The profile covers the wallet, so its elements count as hidden and a plain search would miss
  // the dialog.
  await screen.findByText('¡Saldo acreditado!', { includeHiddenElements: true }, SLOW);
});

// "12,5" is read as 12.5, and times 36.5 gives 456.25. In "1.234,5" the comma becomes a second
// point, so it isn't a number and counts as 0.
test.each([
  ['12,5', 'USD', 12.5, 456.25],
  ['1.234,5', 'USD', 0, 0],
  ['36.5', 'VES', 1, 36.5],
] as const)('%s %s is $%d', (text, currency, usd, ves) => {
  expect(readAmount(text, currency, 36.5)).toMatchObject({ usd, ves });
});

// The last amount is one hundredth of a bolívar too little: 3649 against a minimum of 3650.
test.each([
  [500, ''],
  [500.01, 'La recarga máxima por orden es de $500.'],
  [0.99, 'La recarga mínima es de $1.'],
  [36.49 / 36.5, 'La recarga mínima es de $1.'],
])('the issue with a recharge of $%d is "%s"', (usd, issue) => {
  expect(amountIssue(usd, 36.5, true)).toBe(issue);
});

test.each(['1', '500'])(
  '$%s can be recharged in bolívares, too, at a rate with four decimals',
  (usd) => {
    // $1 becomes "36.00", or 3600 hundredths. The exact minimum would be 3600.14, and only
    // rounding it down lets this amount pass.
    const rate = 36.0014;
    const { text } = swapCurrency(usd, 'USD', rate);
    expect(amountIssue(readAmount(text, 'VES', rate).usd, rate, true)).toBe('');
  },
);

test('the suggested amounts, the other currency and the clock', () => {
  const values = (rate: number) => presetAmounts('VES', rate).map(({ value }) => value);
  // 250 is rounded up to 300, then multiplied by 1, 2, 5 and 10. Without a rate, the base is 1000.
  expect(values(250)).toEqual([300, 600, 1500, 3000]);
  expect(values(0)).toEqual([1000, 2000, 5000, 10_000]);
  const bolivars = swapCurrency('10', 'USD', 36.5);
  expect(bolivars).toEqual({ currency: 'VES', text: '365.00' });
  expect(swapCurrency(bolivars.text, 'VES', 36.5).text).toBe('10.00');
  expect([formatClock(299), formatClock(6000)]).toEqual(['04:59', '100:00']);
});

// An order that expires at this very moment has ended, since the comparison is strict. One in
// review needs no expiry to count as open.
test.each([
  [{ status: 'PENDING', expiresAt: '2026-01-01T00:00:01Z' }, true],
  [{ status: 'PENDING', expiresAt: '2026-01-01T00:00:00Z' }, false],
  [{ status: 'REVIEW' }, true],
  [{ status: 'PAID', expiresAt: '2027-01-01T00:00:00Z' }, false],
  [null, false],
])('%j has to end before a new recharge: %s', (order, isFirst) => {
  const now = Date.parse('2026-01-01T00:00:00Z');
  expect(openRecharge(order as never, now) !== null).toBe(isFirst);
});

test('a balance that couldn’t be loaded is loaded again, so that nobody pays twice because of an old one', async () => {
  await openScreen('passenger/wallet', WalletScreen, { as: 'pasajera@example.com' });
  await screen.findByText('$25,00');
  const path = '/client/access-wallet';
  // Fails every request until the faults are cleared, so repeated attempts can't succeed early.
  service.faults.always(path, { status: 503 });
  press('Actualizar saldo y movimientos');
  await screen.findByText(/último saldo consultado/, {}, SLOW);
  // Takes $5 out behind the app's back, so "$20,00" can come only from a new load. Nothing is
  // pressed after the faults are cleared: the screen has to recover by itself.
  service.world.ledger.move('test', 'wallet/cuenta-pasajera', 'kelto', 500);
  service.faults.clear();
  await screen.findByText('$20,00', {}, SLOW);
}, 30_000);
