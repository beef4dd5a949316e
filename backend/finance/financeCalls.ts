import { Type } from '@sinclair/typebox';

import { Phone } from '../accounts/personalFields';
import { Id } from '../http/schemas';
import { NOTHING } from '../http/server';
import type { Api } from '../http/server';
import { currentDebtOrder, orderDebt, ownDebtOrder } from '../orders/debtOrders';
import { orderRecord } from '../orders/orderRecord';
import type { World } from '../world';
import { financeRecord } from './financeRecord';
import { changePayoutAccount } from './payouts';
import { confirmUnpaidTrip, reportUnpaidTrip, unpaidTripRecord, unpaidTrips } from './unpaidTrips';

const Line = Type.String({ maxLength: 120 });
/** Drivers may leave fields empty. Their money then stays with Kelto. */
const Payout = Type.Object({
  bankCode: Line,
  phone: Type.String({ ...Phone, pattern: `^\\s*$|${Phone.pattern}` }),
  documentId: Type.String({
    pattern: '^\\s*$|(\\d\\D*){5}',
    maxLength: 120,
    problem: 'Escribe la cédula completa del titular.',
  }),
  holderName: Line,
});
const DebtPayment = Type.Object({ amountUsd: Type.Number() });
const One = Type.Object({ id: Id });
const Received = Type.Object({ expectedTotalCents: Type.Integer({ minimum: 0 }) });
const Note = Type.Object({ note: Type.String({ maxLength: 500 }) });

/** The calls for a driver's earnings, payouts, debt and unpaid trips. */
export function financeCalls(api: Api, world: World): void {
  api.get('/driver/finance', async ({ account }) => financeRecord(world, account));

  api.put('/driver/payout', { schema: { body: Payout } }, async ({ account, driver, body }) => {
    changePayoutAccount(world, account, driver, body);
    return {};
  });

  api.get('/driver/finance/debt-payment', async ({ account }) => {
    const order = currentDebtOrder(world, account.id);
    return order ? orderRecord(order) : NOTHING;
  });

  const order = { schema: { body: DebtPayment } };
  api.post('/driver/finance/debt-payment', order, async ({ account, body }) =>
    orderRecord(orderDebt(world, account.id, body.amountUsd)),
  );

  const one = { schema: { params: One } };
  api.get('/driver/finance/debt-payment/:id', one, async ({ account, params }) =>
    orderRecord(ownDebtOrder(world, account.id, params.id)),
  );

  api.get('/driver/ride-payment-incidents', async ({ account }) => ({
    items: unpaidTrips(world, account.id).map((ride) => unpaidTripRecord(world, account.id, ride)),
  }));

  const report = { schema: { params: One, body: Note } };
  api.post('/driver/ride-payment-incidents/:id', report, async ({ account, params, body }) => {
    const { id } = reportUnpaidTrip(world, account.id, params.id, body.note.trim());
    return { id };
  });

  const received = { schema: { params: One, body: Received } };
  api.post(
    '/driver/ride-payment-incidents/:id/confirm',
    received,
    async ({ account, params, body }) => {
      confirmUnpaidTrip(world, account.id, params.id, body.expectedTotalCents);
      return {};
    },
  );
}
