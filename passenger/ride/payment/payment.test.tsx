import { act, fireEvent, render, screen } from '@testing-library/react-native';

import { clipboardControls } from '@/device/clipboard/index.simulated';
import { resetPhone } from '@/device/simulated/phone';
import type { RidePaymentOrder } from '@/domain/rides';
import { KeltoThemeProvider } from '@/passenger/kit/KeltoThemeProvider';

import { quickPaymentIssue, rememberedRidePayment } from './paymentMethods';
import { paymentLifecycleCopy } from './paymentTexts';
import { RidePaymentSheet } from './RidePaymentSheet';
import { transferSummary } from './transferOrder';

const START = Date.parse('2026-01-05T12:00:00Z');

beforeEach(() => {
  resetPhone();
  jest.useFakeTimers({ now: START });
});
afterEach(() => jest.useRealTimers());

const order = (change: object = {}) =>
  ({
    id: 'o1',
    requestId: 'r1',
    status: 'PENDING',
    amountVes: 850.5,
    expiresAt: new Date(START + 60_000).toISOString(),
    payment: { bankCode: '0102', phone: '04120000000', document: 'J-1', holder: 'Kelto' },
    ...change,
  }) as RidePaymentOrder;

function open(payment: RidePaymentOrder | null, props: object = {}) {
  render(
    <KeltoThemeProvider>
      <RidePaymentSheet visible payment={payment} onClose={jest.fn()} {...props} />
    </KeltoThemeProvider>,
  );
}
const press = async (name: string) => {
  fireEvent.press(screen.getByRole('button', { name }));
  await act(async () => undefined);
};
const copyButtons = () => screen.queryAllByRole('button', { name: /^Copiar/ }).length;

test('the data of an open order are copied in the format that banks accept', async () => {
  open(order());
  screen.getByText('Bs 850,50');
  screen.getByText('Esperando pago');
  await press('Copiar monto exacto');
  expect(clipboardControls.content()).toBe('850,50');
  await press('Copiar todos los datos de Pago Móvil');
  expect(clipboardControls.content()).toBe(
    'Titular: Kelto\nBanco: 0102\nTeléfono: 04120000000\nCI / RIF: J-1\nMonto: 850,50',
  );
  screen.getByText('Datos copiados');

  clipboardControls.setRefusing(true);
  await press('Copiar Banco');
  screen.getByText('No se pudo copiar. Inténtalo nuevamente.');
});

test('nothing can be copied any more once the order has expired', async () => {
  open(order());
  act(() => jest.advanceTimersByTime(59_500));
  // Between two ticks of the sheet's clock.
  jest.setSystemTime(START + 60_001);
  await press('Copiar monto exacto');
  expect(clipboardControls.content()).toBe('');
  act(() => jest.advanceTimersByTime(1000));
  expect(screen.getAllByText('Orden vencida')).toHaveLength(2);
  expect(copyButtons()).toBe(0);
});

test.each([
  [
    'is in review, even after its time',
    order({ status: 'REVIEW', expiresAt: '2020-01-01T00:00:00Z' }),
    {},
    'No repitas el pago mientras lo verificamos.',
    0,
  ],
  [
    'is cancelled',
    order({ status: 'CANCELLED' }),
    {},
    'No transfieras a esta orden. Consulta el estado del viaje.',
    0,
  ],
  ['couldn’t be loaded again', order(), { error: 'Sin conexión' }, 'Datos por confirmar', 0],
  [
    'has no document, so that not all can be copied at once',
    order({ payment: { bankCode: '1', phone: '2' } }),
    {},
    'Esperando pago',
    3,
  ],
  ['isn’t there yet', null, { loading: true, fallbackAmountVes: 850 }, 'MONTO DEL VIAJE', 0],
  ['was paid during the ride', order({ status: 'PAID' }), {}, 'Continuar viaje', 0],
  ['was paid after the ride', order({ status: 'PAID' }), { completed: true }, /registrado/, 0],
])('the sheet shows an order that %s', (_case, payment, props, text, copies) => {
  open(payment, props);
  screen.getByText(text);
  expect(copyButtons()).toBe(copies);
});

test.each([
  [{ payment: null, loading: true }, 'Preparando'],
  [{ payment: order({ status: 'EXPIRED' }) }, 'Vencida'],
  [{ payment: order(), error: 'x' }, 'Sin datos'],
  [{ payment: order({ status: 'paid' }), error: 'x' }, 'Confirmado'],
])('the card of %j says %s', (props, chip) => {
  expect(transferSummary(props as never).chip).toBe(chip);
});

const NO_METHOD = 'Selecciona una forma de pago.';
const NO_QUOTE = 'Espera una cotización válida.';
const NO_BALANCE = 'Saldo KELTO insuficiente o por verificar. Elige otra forma de pago.';
const NO_BOLIVARS = 'No hay una cotización válida en bolívares.';

test.each([
  ['USDT', 5, 182.5, 36.5, 9, NO_METHOD],
  ['cash', 5, 182.5, 36.5, 9, NO_METHOD],
  ['CASH', '5', 182.5, 36.5, 9, NO_QUOTE],
  ['KELTO_BALANCE', 5, null, null, 5, null],
  ['KELTO_BALANCE', 5, null, null, 4.99, NO_BALANCE],
  ['KELTO_BALANCE', 0, null, null, null, NO_BALANCE],
  ['CASH', 5, 182.5, 0, null, NO_BOLIVARS],
  ['PAGO_MOVIL', 5, null, 36.5, null, NO_BOLIVARS],
  ['USD_CASH', 0, null, null, null, null],
])(
  'with %s, a fare of $%s (Bs %s at %s) and a balance of $%s: %s',
  (method, usd, ves, rate, balance, issue) => {
    expect(quickPaymentIssue(method, usd as number, ves, rate, balance)).toBe(issue);
  },
);

test.each([
  [{ paymentStatus: 'paid' }, 'Pago confirmado'],
  [
    { paymentStatus: 'PAID', quickTarget: { stopChange: { surcharge: { status: 'DUE' } } } },
    'Pago original confirmado',
  ],
  [{ paymentStatus: 'DUE', paymentMethod: 'USDT', status: 'PICKED_UP' }, 'Pago en efectivo'],
  [{ paymentStatus: 'DUE', status: 'COMPLETED' }, 'Pago pendiente de revisión'],
  [{}, 'Pago pendiente'],
])('a ride with %j shows "%s"', (ride, title) => {
  expect(paymentLifecycleCopy(ride as never).title).toBe(title);
});

test('a stored payment method counts only if it can still be chosen', () => {
  expect(['CASH', 'USDT', null].map(rememberedRidePayment)).toEqual(['CASH', null, null]);
});
