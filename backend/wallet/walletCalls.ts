import { Type } from '@sinclair/typebox';

import { dayStart } from '@/domain/venezuelaTime';

import { needPassenger } from '../accounts/passenger';
import { Id, OneOf, Text } from '../http/schemas';
import type { Api } from '../http/server';
import { rateLabel } from '../ledger/money';
import { rechargeRecord } from '../orders/orderRecord';
import { endOrder, reviewOrder } from '../orders/orders';
import { orderRecharge, ownRecharge } from '../orders/recharges';
import { townSince } from '../past/ownPast';
import { badInput } from '../refusal';
import type { World } from '../world';
import { movementsOf } from './movements';
import type { Movement } from './movements';
import { walletRecord } from './walletRecord';

const NewRecharge = Type.Object({
  purpose: Type.Literal('WALLET'),
  amountUsd: Type.Optional(Type.Number({ minimum: 0 })),
  amountVes: Type.Optional(Type.Number({ minimum: 0 })),
});
const Report = Type.Object({
  reference: Text(4, 40, 'Ingresa una referencia válida.'),
  bank: Text(1, 80, 'Indica el banco de origen.'),
  senderPhone: Type.Optional(Type.String({ maxLength: 40 })),
});
const Wanted = Type.Object({
  type: Type.Optional(OneOf('ALL', 'DEPOSIT', 'TRIP', 'REFUND', 'FARE')),
  limit: Type.Optional(Type.Integer({ minimum: 1, maximum: 100 })),
  page: Type.Optional(Type.Integer({ minimum: 1 })),
  days: Type.Optional(Type.Integer({ minimum: 1, maximum: 3660 })),
  sort: Type.Optional(OneOf('NEWEST', 'OLDEST', 'AMOUNT_DESC', 'AMOUNT_ASC')),
});
const One = Type.Object({ id: Id });

/** The calls for the passenger's balance, its recharges and its movements. */
export function walletCalls(api: Api, world: World): void {
  api.get('/client/access-wallet', async ({ account }) => walletRecord(world, account));

  api.get('/client/exchange-rate', async () => {
    const headerLabel = rateLabel(world.exchangeRate);
    return { exchangeRate: { rate: world.exchangeRate, headerLabel }, headerLabel };
  });

  const create = { schema: { body: NewRecharge } };
  api.post('/client/recharge-orders', create, async ({ account, body }) => {
    needPassenger(account);
    const { amountUsd, amountVes } = body;
    const amount = amountUsd ?? amountVes;
    if (amount === undefined) throw badInput('Indica cuánto quieres recargar.');
    const currency = amountUsd === undefined ? 'VES' : 'USD';
    return rechargeRecord(orderRecharge(world, account.id, { amount, currency }));
  });

  const one = { schema: { params: One } };
  api.get('/client/recharge-orders/:id', one, async ({ account, params }) =>
    rechargeRecord(ownRecharge(world, account.id, params.id)),
  );

  const report = { schema: { params: One, body: Report } };
  api.post('/client/recharge-orders/:id/report', report, async ({ account, params, body }) => {
    const order = ownRecharge(world, account.id, params.id);
    // The transfer may have been found in the meantime, and then nobody has to look for it.
    if (order.status !== 'PAID') {
      reviewOrder(world, order, {
        reference: body.reference.trim(),
        bank: body.bank.trim(),
        senderPhone: body.senderPhone?.trim() ?? '',
        at: world.clock.now(),
      });
    }
    return rechargeRecord(order);
  });

  api.delete('/client/recharge-orders/:id', one, async ({ account, params }) => {
    const order = ownRecharge(world, account.id, params.id);
    endOrder(world, order, 'CANCELLED');
    return rechargeRecord(order);
  });

  api.get(
    '/client/transactions',
    { schema: { querystring: Wanted } },
    async ({ account, query }) => {
      const { type = 'ALL', limit = 20, page = 1, days, sort = 'NEWEST' } = query;
      const from = days ? dayStart(world.clock.now(), days - 1) : 0;
      const items = movementsOf(await townSince(world, account.id, from), account.id)
        .filter(({ kind, at }) => (type === 'ALL' || type === kind) && at >= from)
        .sort(ORDERS[sort]);
      return {
        items: items.slice((page - 1) * limit, page * limit).map(({ write }) => write()),
        pagination: { total: items.length, pages: Math.ceil(items.length / limit) },
      };
    },
  );
}

type Order = (a: Movement, b: Movement) => number;
const byTime: Order = (a, b) => a.at - b.at;
const byAmount: Order = (a, b) => a.cents - b.cents;
const ORDERS = {
  NEWEST: (a, b) => byTime(b, a),
  OLDEST: byTime,
  AMOUNT_DESC: (a, b) => byAmount(b, a),
  AMOUNT_ASC: byAmount,
} satisfies Record<string, Order>;
