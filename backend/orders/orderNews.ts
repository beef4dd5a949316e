import type { OrderEvent } from '../events';
import { bolivars, dollars } from '../ledger/money';
import type { News } from '../push/news';

export const orderNews: News<OrderEvent> = {
  'order-paid': (messenger, { order }) => {
    if (order.purpose === 'RIDE') {
      messenger.tellPassenger(order.accountId, {
        type: 'PAYMENT_CONFIRMED',
        category: 'SHARED_RIDE_PAYMENT',
        title: 'Pago confirmado',
        message: `Recibimos tu Pago Móvil de ${bolivars(order.amountVes)}.`,
      });
    }
    if (order.purpose === 'RECHARGE') {
      messenger.tellPassenger(order.accountId, {
        type: 'RECHARGE_PAID',
        category: 'RECHARGES',
        title: 'Recarga acreditada',
        message: `Ya tienes ${dollars(order.cents)} más de saldo.`,
      });
    }
  },
};
