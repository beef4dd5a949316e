import type { FareEvent } from '../events';
import { dollars } from '../ledger/money';
import type { News } from '../push/news';

export const fareNews: News<FareEvent> = {
  'fare-raised': (messenger, { charge }) =>
    messenger.tellPassenger(charge.accountId, {
      type: 'FARE_CHARGE',
      category: 'PAYMENTS',
      title: 'Confirma tu pasaje',
      message: `Son ${dollars(charge.fareCents + charge.feeCents)}.`,
    }),

  'fare-answered': (messenger, { charge }) => {
    const unit = messenger.world.units.get(charge.unitId);
    if (unit) messenger.send(unit.driverId, 'fare:charge', { unitId: unit.id });
  },
};
