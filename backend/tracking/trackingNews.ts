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

  'unit-gone': (messenger, { accountId, unit }) =>
    messenger.tellPassenger(accountId, {
      type: 'PROXIMITY_ENDED',
      category: 'OTHER',
      title: unit.workday
        ? `Quizá no venga la ${unit.code}`
        : `La unidad ${unit.code} terminó su jornada`,
      message: 'Ya no te avisaremos cuando se acerque. Mira si viene otra.',
      actionPath: `/passenger/(tabs)/tracking?routeId=${unit.routeId}`,
    }),

  // The home says the same if it is open at that moment.
  'interest-over': (messenger, { accountId }) =>
    messenger.tellPassenger(accountId, {
      type: 'SEARCH_EXPIRED',
      category: 'SHARED_RIDE',
      title: 'Tu búsqueda terminó sin un Kelto',
      message: 'Puedes intentarlo de nuevo en Inicio.',
      actionPath: '/passenger/(tabs)/index',
    }),

  'unit-approaching': (messenger, { accountId, direction, minutes, isInReach }) =>
    messenger.tellPassenger(accountId, {
      type: 'UNIT_APPROACHING',
      category: 'SHARED_RIDE',
      title: 'Hay un Kelto compatible',
      message:
        // The passenger may have walked to the trayecto since, so don't tell them to stay away.
        isInReach
          ? `${direction.from} → ${direction.toward} · llega en ${minutes} min. Pídelo en Inicio.`
          : `Pasa en ${Math.max(1, minutes)} min. Si ya estás cerca del trayecto, pídelo en Inicio.`,
      actionPath: '/passenger/(tabs)/index',
    }),
};
