import type { TrackingEvent } from '../events';
import type { News } from '../push/news';

export const trackingNews: News<TrackingEvent> = {
  'unit-near': (messenger, { accountId, unit }) =>
    messenger.tellPassenger(accountId, {
      type: 'PROXIMITY',
      category: 'OTHER',
      title: 'Tu unidad está cerca',
      message: `La unidad ${unit.code} se acerca a tu punto.`,
      actionPath: `/passenger/(tabs)/tracking?routeId=${unit.routeId}&unitId=${unit.id}`,
    }),

  'unit-approaching': (messenger, { accountId, direction, minutes }) =>
    messenger.tellPassenger(accountId, {
      type: 'UNIT_APPROACHING',
      category: 'SHARED_RIDE',
      title: 'Hay un Kelto compatible',
      message: `${direction.from} → ${direction.toward} · llega en ${minutes} min. Pídelo con “Solicitar Kelto”.`,
      actionPath: '/passenger/(tabs)/index',
    }),
};
