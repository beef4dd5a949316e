/*
 * Tests the earnings view, the debt payment inside it and the payout form against a simulated
 * service. Two kinds of set-up are used: fixed reports with mocked callbacks, where one answer of
 * the service matters, and a live query, where the figures have to change after a payment. Faults
 * are registered by path and replace the service's own answers. Their order counts, because
 * opening the view already sends a request to the payment path.
 */
import { act, fireEvent, screen, waitFor } from 'expo-router/testing-library';

import { payOrder } from '@/backend/orders/orders';
import { api } from '@/core/api/client';
import { driverKeys } from '@/core/data/keys';
import { driverQueries } from '@/core/data/queryClient';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { clipboardControls } from '@/device/clipboard/index.simulated';
import type { DriverFinance } from '@/domain/finance';
import type { DebtPaymentOrder } from '@/domain/money';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { BalanceView } from './BalanceView';
import type { FinanceReport } from './finance';
import { PayoutModal } from './PayoutModal';

const service = serviceInTests();
/**
 * Used for loading and creating orders. With an id appended, it is the path on which one order is
 * checked.
 */
const ORDERS = '/driver/finance/debt-payment';

/**
 * Owes 12.50 dollars, so the payment can be offered. It has no movements and no time of
 * generation, which the view must accept.
 */
const REPORT: FinanceReport = {
  availableForLiquidationUsd: 3,
  amountDueToKeltoUsd: 12.5,
  earnings: { todayUsd: 1, weekUsd: 2, monthUsd: 3, lifetimeUsd: 4 },
};
/**
 * Still waiting for its transfer. Tests spread it and replace the status, the id or the amount in
 * bolívares.
 */
const ORDER: DebtPaymentOrder = {
  id: 'order-1',
  code: 'KD-1',
  status: 'PENDING',
  amountUsd: 12.5,
  amountVes: 456.25,
  expiresAt: '2026-12-23T10:00:00Z',
  payment: { bankCode: '0102', phone: '0414', document: 'J-1', holder: 'Kelto', country: 'VE' },
};
/**
 * Wraps data in the envelope of a successful answer.
 */
const answer = (data: object) => ({ status: 200, body: JSON.stringify({ ok: true, data }) });

/**
 * Opens the view with a fixed report and returns its props, so that a test can check the mocked
 * callbacks. `changes` comes last and thus replaces the defaults.
 */
function openView(changes: Partial<Parameters<typeof BalanceView>[0]> = {}) {
  const props = {
    finance: REPORT,
    error: '',
    refreshing: false,
    onEditPayout: jest.fn(),
    onRefresh: jest.fn(),
    ...changes,
  };
  return openScreen('home', () => <BalanceView {...props} />, {
    as: 'conductor@example.com',
  }).then(() => props);
}

/** The whole section with the service's own figures, as on the home screen. */
function Earnings() {
  // A real query, because the first test needs `onRefresh` to fetch new figures: with a fixed
  // report the debt would never disappear.
  const finance = useScreenQuery(
    { queryKey: driverKeys.finance, queryFn: () => api<DriverFinance>('/driver/finance') },
    driverQueries,
  );
  return (
    <BalanceView
      finance={finance.data}
      error={finance.error?.message ?? ''}
      refreshing={finance.isFetching}
      onEditPayout={jest.fn()}
      onRefresh={() => void finance.refetch()}
    />
  );
}

test('a debt is paid by a transfer of the exact amount, and then disappears', async () => {
  const { world } = service;
  await openScreen('home', Earnings, { as: 'mixta@example.com' });
  await screen.findByText('DEUDA CON KELTO');
  const create = await screen.findByRole('button', { name: 'Generar orden de Pago Móvil' });
  // The button is disabled until the current order has been loaded.
  await waitFor(() => expect(create).toBeEnabled());
  // Set only now, since the request sent on opening goes to the same path and would have used up
  // the fault. The order is created but its answer is lost, and the view must still come to show
  // it.
  service.faults.next(ORDERS, { lostAnswer: true });
  fireEvent.press(create);
  fireEvent.press(await screen.findByText('Copiar monto exacto'));
  await screen.findByText('Monto exacto copiado');

  const [order] = world.orders.all().filter(({ purpose }) => purpose === 'DEBT');
  // The clipboard holds two decimals and a comma: 456.25 is copied as "456,25".
  expect(clipboardControls.content()).toBe(order?.amountVes.toFixed(2).replace('.', ','));
  // Plays the part of the bank. The check that follows finds the order paid and makes the report
  // reload.
  payOrder(world, order!);
  fireEvent.press(screen.getByText('Verificar estado del pago'));
  await screen.findByText(/^Abono confirmado/);
  await screen.findByText('SALDO CONTABLE');
  expect(screen.queryByText(/^Debes compensar/)).toBeNull();
});

// The order is paid when it is first loaded and again when it is checked, which gives two chances
// to report it.
test('a payment is reported once, however often it is loaded', async () => {
  service.faults.next(ORDERS, answer({ ...ORDER, status: 'PAID' }));
  service.faults.always(`${ORDERS}/order-1`, answer({ ...ORDER, status: 'PAID' }));
  const { onRefresh } = await openView();
  fireEvent.press(await screen.findByText('Verificar estado del pago'));
  await waitFor(() => expect(service.faults.calls(`${ORDERS}/order-1`)).toBe(1));
  // Lets pending updates finish, so that a second call of `onRefresh` would have happened before
  // the count.
  await act(async () => undefined);
  expect(onRefresh).toHaveBeenCalledTimes(1);
});

// No tap on the check button here: the new status has to arrive through the view's own polling.
// That takes longer than the usual wait of the finders, hence 8 seconds for the text and 15 for
// the test.
test('an open order is updated without a tap', async () => {
  service.faults.next(ORDERS, answer(ORDER));
  service.faults.always(`${ORDERS}/order-1`, answer({ ...ORDER, status: 'EXPIRED' }));
  await openView();
  await screen.findByText('Esperando Pago Móvil · $12.50');
  fireEvent.press(screen.getByText('Copiar monto exacto'));
  await screen.findByText('Monto exacto copiado');
  await screen.findByText('Orden vencida · $12.50', {}, { timeout: 8000 });

  // The next order has another amount, which hasn't been copied.
  const next = answer({ ...ORDER, id: 'order-2', amountVes: 456.31 });
  service.faults.always(ORDERS, next);
  service.faults.always(`${ORDERS}/order-2`, next);
  fireEvent.press(screen.getByText('Generar orden de Pago Móvil'));
  await screen.findByText(/456.31$/);
  // The message belonged to `order-1`, so it must not appear beside the amount of `order-2`.
  expect(screen.queryByText('Monto exacto copiado')).toBeNull();
}, 15_000);

// Being out of date outweighs the wish to pay first. The message ends in a full stop, which the
// view removes before it adds its own.
test('an outdated report says so, and the debt can’t be paid', async () => {
  await openView({ error: 'Sin conexión.', prioritizeDebtPayment: true });
  await screen.findByText(/^Datos sin actualizar: Sin conexión\. Mostrando/);
  expect(screen.queryByText('Pagar deuda con KELTO')).toBeNull();
  expect(screen.getByText('Debes compensar $12.50')).toBeOnTheScreen();
});

test('without a report, no amounts are shown', async () => {
  const { onRefresh } = await openView({ finance: null });
  await screen.findByText('Ganancias no disponibles');
  fireEvent.press(screen.getByText('Actualizar'));
  expect(onRefresh).toHaveBeenCalled();
});

// The first entry of each row completes the test's name, the second is the fault for the save, the
// third the text the driver must see.
test.each([
  [
    'is saved although the answer was lost, and the driver is told that data are missing',
    { lostAnswer: true },
    'Aún faltan datos. Complétalos para recibir tus liquidaciones.',
  ],
  ['that was not saved is reported as such', { status: 502 }, 'No pudimos guardar la cuenta'],
])('a payout account %s', async (_name, fault, told) => {
  const Payout = () => <PayoutModal open finance={REPORT} onClose={jest.fn()} onDone={jest.fn()} />;
  await openScreen('home', Payout, { as: 'conductor@example.com' });
  fireEvent.changeText(await screen.findByLabelText('Teléfono'), '0414 555');
  // Registered after the form has appeared, right before the save that it is meant for.
  service.faults.next('/driver/payout', fault);
  await waitFor(() => expect(screen.getByRole('button', { name: 'Guardar cuenta' })).toBeEnabled());
  fireEvent.press(screen.getByRole('button', { name: 'Guardar cuenta' }));
  await screen.findByText(told);
});
