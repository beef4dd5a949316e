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

  'unit-approaching': (messenger, { accountId, direction, minutes, walkMinutes }) =>
    messenger.tellPassenger(accountId, {
      type: 'UNIT_APPROACHING',
      category: 'SHARED_RIDE',
      title: 'Hay un Kelto compatible',
      message:
        walkMinutes === null
          ? `${direction.from} → ${direction.toward} · llega en ${minutes} min. Pídelo en Inicio.`
          : `Pasa en ${Math.max(1, minutes)} min y estás a ${walkMinutes} a pie. Acércate al trayecto y pide el siguiente desde allí.`,
      actionPath: '/passenger/(tabs)/index',
    }),
};
