import type { OrderEvent } from '../events';
import { bolivars, dollars } from '../ledger/money';
import type { News } from '../push/news';

export const orderNews: News<OrderEvent> = {
  'order-paid': (messenger, { order }) => {
    const { rides, ledger } = messenger.world;
    const ride = rides.get(order.rideId);
    const isSecond = ledger.find(`order/${order.id}`)?.to === `wallet/${order.accountId}`;
    // A refund has its own notification. "Pago confirmado" would sound as if the next ride were
    // paid for.
    const isBack = ride !== undefined && (ride.paymentStatus === 'REFUNDED' || isSecond);
    if (order.purpose === 'RIDE' && !isBack) {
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

  'order-refused': (messenger, { order }) => {
    if (order.purpose === 'DEBT') return;
    const isRide = order.purpose === 'RIDE';
    messenger.tellPassenger(order.accountId, {
      type: 'PAYMENT_NOT_FOUND',
      category: isRide ? 'SHARED_RIDE_PAYMENT' : 'RECHARGES',
      title: 'No encontramos tu pago',
      message: `No llegó el Pago Móvil de ${bolivars(order.amountVes)}${isRide ? ' de tu viaje' : ' de tu recarga'}. Si lo hiciste, escribe a soporte.`,
    });
  },
};
