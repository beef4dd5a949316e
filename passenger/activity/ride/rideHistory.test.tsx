import { act, fireEvent, screen, waitFor } from 'expo-router/testing-library';

import { orderOfRide, payOrder, renewFare } from '@/backend/orders/orders';
import type { Ride } from '@/backend/rides/ride';
import { reachabilityControls } from '@/device/reachability/index.simulated';
import type { RidePaymentOrder, RideRequest } from '@/domain/rides';
import { SupportCenter } from '@/passenger/profile/support/SupportCenter';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { orderStanding, paymentNote, surchargeNote } from './pastRide';
import { SharedRideHistory } from './SharedRideHistory';

const service = serviceInTests();

/** A past trip whose transfer never arrived. */
const unpaidRide = () =>
  service.world.rides
    .all()
    .find(
      ({ passengerId, status, paymentStatus, paymentMethod }) =>
        passengerId === 'cuenta-pasajera' &&
        status === 'COMPLETED' &&
        paymentMethod === 'PAGO_MOVIL' &&
        paymentStatus === 'PENDING',
    )!;
const ordersOf = (id: string) => service.world.ordersOfRide(id);

const open = (requestId: string) =>
  openScreen('passenger/(tabs)/shared', SharedRideHistory, {
    as: 'pasajera@example.com',
    params: { requestId, pay: '1' },
    neighbours: [
      'passenger/(tabs)/activity',
      'passenger/(tabs)/routes',
      'passenger/(tabs)/profile/support/[id]',
    ],
    others: { 'passenger/(tabs)/profile/support/index': SupportCenter },
  });
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));
const SLOW = { timeout: 9000 };

async function confirmRenewal() {
  await screen.findByText('Orden vencida');
  press('Generar orden de pago');
  press('No he pagado · Generar orden');
}

test('an expired order is renewed and paid only once, even if the answer to the renewal is lost', async () => {
  const ride = unpaidRide();
  const count = ordersOf(ride.id).length;
  await open(ride.id);
  service.faults.next(`/client/ride-requests/${ride.id}/payment/renew`, { lostAnswer: true });
  await confirmRenewal();
  // The next request finds the new order. Its payment opens by itself, since the screen was opened
  // to pay.
  await screen.findByText('Esperando pago', {}, SLOW);
  expect(ordersOf(ride.id)).toHaveLength(count + 1);

  act(() => payOrder(service.world, orderOfRide(service.world, ride)!));
  await screen.findByText('¡Todo listo!', {}, SLOW);
  press('Cerrar');
  await waitFor(() => expect(screen.queryByText('¡Todo listo!')).not.toBeOnTheScreen());
  screen.getByText('Pago confirmado');
  expect(screen.queryByText('Pagar viaje')).toBeNull();
});

test('a ride that was paid just before the renewal is shown as paid', async () => {
  const ride = unpaidRide();
  await open(ride.id);
  await screen.findByText('Orden vencida');
  const { world } = service;
  payOrder(world, renewFare(world, ride));
  const count = ordersOf(ride.id).length;
  await confirmRenewal();
  await screen.findByText('Pago confirmado', {}, SLOW);
  expect(ordersOf(ride.id)).toHaveLength(count);
});

test('without a connection, the renewal fails at once and isn’t sent later', async () => {
  const { id } = unpaidRide();
  const path = `/client/ride-requests/${id}/payment`;
  await open(id);
  await screen.findByText('Orden vencida');
  act(() => reachabilityControls.set(false));
  await confirmRenewal();
  await screen.findByText(/^No pudimos conectar/);
  act(() => reachabilityControls.set(true));
  await screen.findByRole('button', { name: 'No he pagado · Generar orden', disabled: false });
  expect(service.faults.calls(`${path}/renew`)).toBe(0);
});

test('a passenger whose cash was never confirmed can write to support about this ride', async () => {
  const { world } = service;
  const ride = unpaidRide();
  world.rides.update(ride, { paymentMethod: 'CASH', paymentStatus: 'DUE' });
  await open(ride.id);
  await screen.findByText(/Contacta con soporte si ya pagaste\.$/);
  press('Contactar soporte');
  await waitFor(() => press('Nueva consulta'));
  fireEvent.changeText(screen.getByLabelText('Mensaje'), 'Le pagué al bajarme.');
  press('Enviar consulta');
  const cases = () => world.ticketsOfAccount(ride.passengerId).map(({ rideId }) => rideId);
  await waitFor(() => expect(cases()).toContain(ride.id));
});

test('the surcharge for another stop is shown apart from the fare', async () => {
  const { world } = service;
  const ride = unpaidRide();
  const surcharge = { status: 'PAID', method: 'PAGO_MOVIL', cents: 130, amountVes: 47.45 };
  world.rides.update(ride, { stopChange: { surcharge } as Ride['stopChange'] });
  payOrder(world, renewFare(world, ride));
  await open(ride.id);
  await screen.findByText('Recargo confirmado');
  // The fare was paid by transfer, but the surcharge from the balance.
  screen.getByText('Cambio de parada · Saldo KELTO');
  screen.getByText('$1.30');
});

test('without a ride to show, the screen leads to the planner', async () => {
  const { leadsTo } = await open('');
  await leadsTo('/passenger/routes');
});

const NOW = Date.parse('2026-01-01T00:00:00Z');
const order = { id: 'o', status: 'PENDING', amountVes: 5, expiresAt: '2026-01-01T00:01:00Z' };

test.each([
  [order, 'PENDING', 'payable'],
  [{ ...order, amountVes: 0 }, 'PENDING', 'unclear'],
  [{ ...order, expiresAt: '2026-01-01T00:00:00Z' }, 'DUE', 'renewable'],
  [{ ...order, expiresAt: '2026-01-01T00:00:00Z' }, 'PAID', 'unavailable'],
  [{ ...order, expiresAt: '?' }, 'PENDING', 'payable'],
  [{ status: 'NOT_AVAILABLE' }, 'PENDING', 'renewable'],
  [{ status: 'NOT_REQUIRED' }, 'PENDING', 'unavailable'],
  [{ ...order, status: 'REVIEW', expiresAt: '2025-01-01T00:00:00Z' }, 'REVIEW', 'review'],
  [{ ...order, status: 'paid' }, 'PENDING', 'paid'],
])('the order %j for a ride that is %s is %s', (given, paymentStatus, standing) => {
  const ride = { paymentStatus } as RideRequest;
  expect(orderStanding(given as RidePaymentOrder, ride, NOW)).toBe(standing);
});

test.each([
  [
    { paymentMethod: 'CASH', paymentAmountVes: 1234.5, paymentStatus: 'PAID' },
    'Pago confirmado, Efectivo en bolívares, Bs 1.234,50',
  ],
  [
    { paymentMethod: 'KELTO_BALANCE', fareUsdCents: 75, directExtraUsdCents: 50 },
    'Estado del pago, Saldo KELTO, $1.25',
  ],
  [
    { paymentMethod: 'PAGO_MOVIL', demo: true, paymentStatus: 'DUE' },
    'Prueba · Sin cobro, Consulta el estado de tu pago, —',
  ],
])('a finished ride with %j shows: %s', (ride, expected) => {
  const { title, method, amount, isFree } = paymentNote(ride as RideRequest);
  expect([title, method, isFree ? '—' : amount].join(', ')).toBe(expected);
});

test.each([
  [{ status: 'DUE', method: 'CASH' }, 'Recargo pendiente', 'Efectivo en bolívares, Bs 47,45'],
  [{ status: 'PAID', method: 'USD_CASH' }, 'Recargo confirmado', 'Efectivo en dólares, $1.30'],
])('a surcharge with %j shows: %s, %s', (fields, title, rest) => {
  const surcharge = { cents: 130, amountVes: 47.45, ...fields };
  const note = surchargeNote({ quickTarget: { stopChange: { surcharge } } } as RideRequest);
  expect(note).toMatchObject({ title });
  expect(`${note?.method}, ${note?.amount}`).toBe(`Cambio de parada · ${rest}`);
});
