/*
 * Checks that the seeded month tells one story: the ledger in cents, the passenger's pages and the
 * driver's finance report must agree to the cent. The tests share one service and two signed-in
 * people, and the town is reset before each test, so exact balances can be expected. Those numbers
 * follow from the steps in playPast, so a changed shift or recharge there can change them here.
 * The last two tests move the clock on and settle what the seeds left unpaid.
 */
import type { DriverFinance } from '@/domain/finance';
import type { ActivityDashboard, WalletMovement } from '@/domain/money';

import { reviewOrder } from '../orders/orders';
import { startService } from '../service';
import type { Service } from '../service';
import { signIn } from '../testing/people';
import type { Person } from '../testing/people';
import { TRAYECTOS } from '../town/trayectos';

let service: Service;
let passenger: Person;
let driver: Person;
beforeAll(async () => {
  // A token lasts a day because people sign in just once, while a single test moves the clock on
  // by up to 197 seconds.
  service = await startService({ port: 0, sim: true, simVehicles: 0, accessTokenSeconds: 86_400 });
  passenger = await signIn(service, 'pasajera');
  driver = await signIn(service, 'mixta');
});
beforeEach(() => service.reset());
afterAll(() => service.stop());

/**
 * Rounds to cents, since dollar amounts are floats: 0.1 + 0.2 would otherwise miss 0.3 in an exact
 * comparison.
 */
const sum = (amounts: number[]) =>
  Math.round(amounts.reduce((total, amount) => total + amount, 0) * 100) / 100;

test('the ledger of the past month balances', () => {
  const { ledger, rides } = service.world;
  expect(sum(ledger.balances().map(([, cents]) => cents))).toBe(0);
  // playPast ends with a recharge that lifts the wallet to 25 times the fare, counting at least
  // 100 cents for a fare.
  expect(ledger.balance('wallet/cuenta-pasajera')).toBe(2500);
  expect(ledger.balance('driver/cuenta-mixta')).toBe(-1250);
  const held = rides.all().map(({ id }) => ledger.balance(`ride/${id}`));
  expect(sum(held)).toBe(0);
});

test('the sample data also fits a town with high fares', () => {
  const fares = TRAYECTOS.map(({ fareUsdCents }) => fareUsdCents);
  // This changes the shared trayectos themselves, so the finally block must put the old fares
  // back, or later tests would be seeded with the high ones.
  for (const trayecto of TRAYECTOS) trayecto.fareUsdCents *= 10;
  try {
    service.reset();
    expect(service.world.ledger.balance('wallet/cuenta-pasajera')).toBeGreaterThan(2500);
  } finally {
    for (const [index, cents] of fares.entries()) TRAYECTOS[index]!.fareUsdCents = cents;
  }
});

test('the passenger’s figures are the same on every page', async () => {
  const get = async (path: string) => (await passenger.call('GET', `/client/${path}`)).data;
  const { wallet } = await get('access-wallet');
  // The limit must exceed the number of movements, or the sum below would miss some of them.
  const { items } = (await get('transactions?limit=100')) as { items: WalletMovement[] };
  // Expired movements never reached the balance, like the recharge of 1500 cents that the seeds
  // let lapse.
  const moved = items.filter(({ status }) => status !== 'EXPIRED');
  const signed = moved.map(({ direction, amountUsd }) =>
    direction === 'CREDIT' ? amountUsd : -amountUsd,
  );
  expect(sum(signed)).toBe(wallet.balanceUsd);

  const dashboard: ActivityDashboard = await get('activity?days=30');
  const { summary, chart, paymentBreakdown, history } = dashboard;
  // The pending payment comes from leaveUnpaid and the cancelled trip from changeMind. The ticket
  // of askForHelp is already resolved, so no case is open.
  expect(summary).toMatchObject({ pendingPaymentCount: 1, cancelledTrips: 1, openSupportCases: 0 });
  // Both lists split up the same trips, so either one must add up to the totals.
  for (const rows of [chart, paymentBreakdown]) {
    expect(sum(rows.map(({ trips }) => trips))).toBe(summary.trips);
    expect(sum(rows.map(({ spentUsd }) => spentUsd))).toBe(summary.totalSpentUsd);
  }
  const paid = history.filter(
    ({ kind, paymentStatus }) => kind === 'TRIP' && paymentStatus === 'PAID',
  );
  // Both lists must have more than one page.
  expect(items.length).toBeGreaterThan(15);
  expect(history.length).toBeGreaterThan(20);
  const owed = history.find(({ paymentStatus }) => paymentStatus === 'PENDING');
  expect(owed?.amountUsd).toBe(0.75);
  // Nothing has been paid yet, so the entry is neither a credit nor a debit.
  expect(owed).not.toHaveProperty('direction');
  expect(sum(paid.map(({ amountUsd }) => amountUsd))).toBe(summary.totalSpentUsd);
  expect(sum(chart.map(({ depositedUsd }) => depositedUsd))).toBe(summary.totalDepositedUsd);
  expect(await get('trips?activity=1&days=30')).toEqual(dashboard);
  // The total counts all matching trips, not just the five on this page.
  expect((await get('trips?status=COMPLETED&limit=5')).total).toBe(summary.trips);

  // Two neighbours were invited, but just the first one travelled. One free ride earned less one
  // redeemed leaves none.
  expect(await get('referrals')).toMatchObject({
    earnedFreeRides: 1,
    redeemedFreeRides: 1,
    availableFreeRides: 0,
    invites: [{ status: 'QUALIFIED' }, { status: 'PENDING' }],
  });
  expect((await get('support/tickets')).items).toMatchObject([{ status: 'RESOLVED' }]);
});

test('the driver’s finance report adds up', async () => {
  const report: DriverFinance = (await driver.call('GET', '/driver/finance')).data;
  // The debt of 12.50 and the remaining 17.50 make up a credit of 30.00. The newer payout comes
  // first, and the seeds never finish it.
  expect(report).toMatchObject({
    walletPositionUsd: -12.5,
    amountDueToKeltoUsd: 12.5,
    financialPolicy: { warning: true, receivingBlocked: false, remainingCreditUsd: 17.5 },
    liquidations: [{ status: 'PENDING' }, { status: 'PAID' }],
  });
  const cash = report.movements.find(
    (each) => 'paymentMethod' in each && each.paymentMethod === 'CASH',
  );
  // The driver keeps the cash, so the wallet is charged with the commission. If no cash movement
  // is found, Object() gives an empty object and the expectation fails.
  expect(Object(cash).walletImpactUsd).toBeLessThan(0);
  const { month } = report.earningsBreakdown;
  expect(sum([month.grossUsd, -month.commissionUsd])).toBe(month.netUsd);
  expect(sum([month.directNetUsd, month.platformNetUsd, month.otherNetUsd])).toBe(month.netUsd);
  // The commission on rides that were paid to the driver directly. It's still owed, so it lowers
  // the wallet position below, as do payouts, even pending ones.
  const directShare = month.directGrossUsd - month.directNetUsd;
  const paidOut = report.totalPaidUsd + report.pendingLiquidationUsd;
  const earned = [month.platformNetUsd, month.otherNetUsd];
  expect(sum([...earned, -directShare, -paidOut])).toBe(report.walletPositionUsd);

  const { data: activity } = await driver.call('GET', '/driver/activity');
  // The daily loop plays 24 shifts, as it skips days 28, 21, 14 and 7. The unpaid trip, the
  // reserved ride and the cash rides add three sessions, but just the cash rides fall on a new
  // day: 27 sessions on 25 days.
  expect(activity).toMatchObject({ daysWorked: 25, sessions: 27, periodDays: 30 });
  expect(activity.distanceKm).toBeGreaterThan(1000);
});

const REPORT = { reference: '12345678', bank: '0102', senderPhone: '' };

test('an unpaid trip can be reported once, and still be paid later', async () => {
  const incidents = async () =>
    (await driver.call('GET', '/driver/ride-payment-incidents')).data.items;
  const [trip] = await incidents();
  expect(trip).toMatchObject({ paymentStatus: 'PENDING', orderStatus: 'EXPIRED' });
  const report = () =>
    driver.call('POST', `/driver/ride-payment-incidents/${trip.id}`, { note: '' });
  const { data: ticket } = await report();
  await service.clock.advance(120_000);
  // Reporting again two minutes later returns the first ticket unchanged instead of opening
  // another.
  expect((await report()).data).toEqual(ticket);
  expect((await incidents())[0].report).toEqual(ticket);

  const path = `/client/ride-requests/${trip.id}/payment`;
  const renew = () => passenger.call('POST', `${path}/renew`, { confirmedUnpaid: true });
  const { data: order } = await renew();
  expect(order.status).toBe('PENDING');
  // While the renewed order is pending, renewing again gives the same order, so the passenger
  // can't end up with two to pay.
  expect((await renew()).data.id).toBe(order.id);
  // A passenger who has reported their transfer isn't asked to pay again.
  const open = service.world.orders.get(order.id);
  if (open) reviewOrder(service.world, open, { ...REPORT, at: service.clock.now() });
  expect((await renew()).status).toBe(409);
  await service.clock.advance(26_000);
  expect((await passenger.call('GET', path)).data.status).toBe('PAID');
  expect((await renew()).status).toBe(409);
  expect(await incidents()).toEqual([]);
  // The fare of 75 cents brought the driver 60, so the debt went from 1250 to 1190 cents.
  expect(service.world.ledger.balance('driver/cuenta-mixta')).toBe(-1190);
});

test('a driver’s debt can be paid by transfer, but no more than is owed', async () => {
  const pay = (amountUsd: number) =>
    driver.call('POST', '/driver/finance/debt-payment', { amountUsd });
  // One cent more than the debt, nothing, a negative amount and a fraction of a cent are all
  // refused.
  for (const amount of [12.51, 0, -1, 1.005]) expect((await pay(amount)).status).toBe(400);
  const { data: order } = await pay(12.5);
  // Asking again for the same amount returns the open order.
  expect((await pay(12.5)).data.id).toBe(order.id);
  await service.clock.advance(16_000);
  const current = () => driver.call('GET', '/driver/finance/debt-payment');
  expect((await current()).data).toMatchObject({ id: order.id, status: 'PAID' });
  // A paid order stays visible for a while. After three more minutes, the driver has no current
  // payment.
  await service.clock.advance(181_000);
  expect((await current()).data).toBe('');
  expect(service.world.ledger.balance('driver/cuenta-mixta')).toBe(0);
});
