import type { DriverFinance } from '@/domain/finance';
import { DAY_MS } from '@/domain/venezuelaTime';

import { createOrder, payOrder } from '../orders/orders';
import { startService } from '../service';
import type { Service } from '../service';
import { signIn } from '../testing/people';
import type { Person } from '../testing/people';
import { confirmPayout, payOut } from './payouts';

const DRIVER = 'cuenta-sinfoto';

let service: Service;
let driver: Person;
beforeAll(async () => {
  service = await startService({
    port: 0,
    sim: true,
    simVehicles: 0,
    accessTokenSeconds: 86_400 * 30,
  });
  driver = await signIn(service, 'sinfoto');
});
beforeEach(() => service.reset());
afterAll(() => service.stop());

const earn = (cents: number) => {
  const { world } = service;
  payOrder(world, createOrder(world, { purpose: 'DEBT', accountId: DRIVER, cents }));
};
const report = async (): Promise<DriverFinance> =>
  (await driver.call('GET', '/driver/finance')).data;
const passDays = async (days: number) => {
  service.clock.set(service.clock.now() + days * DAY_MS);
  await service.clock.advance(1000);
};

test('a driver’s earnings are sent on the payout days, and arrive', async () => {
  earn(1000);
  await passDays(3.1);
  expect(await report()).toMatchObject({
    walletPositionUsd: 0,
    pendingLiquidationUsd: 10,
    liquidations: [{ status: 'PENDING', amountUsd: 10 }],
  });
  earn(300);
  await passDays(2.1);
  const { totalPaidUsd, pendingLiquidationUsd, walletPositionUsd } = await report();
  expect(totalPaidUsd).toBe(10);
  expect(pendingLiquidationUsd + walletPositionUsd).toBe(3);
});

test('without a simulated bank, a payout waits until somebody confirms it, and shows their reference', async () => {
  const { world } = service;
  earn(1000);
  Object.assign(world.life, { isOn: false });
  await passDays(3.1);
  await passDays(4);
  const [payout] = world.payoutsOfDriver(DRIVER);
  expect(payout?.to).toMatchObject({ bankCode: '0102' });
  const [waiting] = (await report()).liquidations;
  expect(waiting).toMatchObject({ status: 'PENDING', amountUsd: 10 });
  expect(waiting).not.toHaveProperty('paymentReference');
  for (const reference of ['', '00123456', 'otra']) confirmPayout(world, payout!, reference);
  expect(await report()).toMatchObject({
    totalPaidUsd: 10,
    liquidations: [{ status: 'PAID', paymentReference: '00123456' }],
  });
  Object.assign(world.life, { isOn: true });
});

const ACCOUNT = {
  bankCode: 'Banco de Venezuela',
  phone: '+58 (414) 555.01-02',
  documentId: 'V-12.345.678',
  holderName: 'Kelto',
};

test.each([
  ['as people write it', {}, 200],
  ['without a phone and a document', { phone: ' ', documentId: '' }, 200],
  ['with half a phone number', { phone: '0414' }, 400],
  ['with only the letter of a document', { documentId: 'V-' }, 400],
])('a payout account %s is answered with %i', async (_name, changes, status) => {
  const account = { ...ACCOUNT, ...changes };
  expect((await driver.call('PUT', '/driver/payout', account)).status).toBe(status);
  const { payout } = await report();
  if (status === 200) expect(payout).toMatchObject(account);
  else expect(payout).toMatchObject({ bankCode: '0102', complete: true });
});

test('without a complete payout account, the money stays with Kelto', async () => {
  await driver.call('PUT', '/driver/payout', { ...ACCOUNT, phone: '' });
  earn(1000);
  await passDays(3.1);
  expect(await report()).toMatchObject({ walletPositionUsd: 10, payout: { complete: false } });
});

test.each([
  [300, 300],
  [-400, 0],
])('if %d cents were booked since it was due, a late payout leaves %d cents', (since, left) => {
  const { world, clock } = service;
  earn(1000);
  const dueAt = clock.now() + 1000;
  clock.set(dueAt + 60_000);
  if (since > 0) earn(since);
  else world.ledger.move('commission/x', `driver/${DRIVER}`, 'kelto', -since);
  for (const _ of 'twice') payOut(world, DRIVER, dueAt);
  expect(world.ledger.balance(`driver/${DRIVER}`)).toBe(left);
});
