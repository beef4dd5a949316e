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
    if (order.purpose === 'DEBT') {
      const debt = Math.max(0, -ledger.balance(`driver/${order.accountId}`));
      const rest = debt > 0 ? `Aún debes ${dollars(debt)}.` : 'Ya no tienes deuda con Kelto.';
      // The home shows the debt, as for the notification about its limit.
      messenger.tellDriver(
        order.accountId,
        'Abono confirmado',
        `Recibimos ${dollars(order.cents)}. ${rest}`,
        { type: 'DEBT_LIMIT' },
      );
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
    const { purpose, accountId, amountVes, code } = order;
    const words = {
      RIDE: 'de tu viaje',
      RECHARGE: 'de tu recarga',
      // Support asks for the code, and the driver's screen may not show it any more.
      DEBT: `de la orden ${code}`,
    };
    const type = 'PAYMENT_NOT_FOUND';
    const title = 'No encontramos tu pago';
    const message = `No llegó el Pago Móvil de ${bolivars(amountVes)} ${words[purpose]}. Si lo hiciste, escribe a soporte.`;
    if (purpose === 'DEBT') {
      messenger.tellDriver(accountId, title, message, { type });
      return;
    }
    const [category, screen] =
      purpose === 'RIDE' ? ['SHARED_RIDE_PAYMENT', 'activity'] : ['RECHARGES', 'profile/wallet'];
    const actionPath = `/passenger/(tabs)/${screen}`;
    messenger.tellPassenger(accountId, { type, category, title, message, actionPath });
  },
};
