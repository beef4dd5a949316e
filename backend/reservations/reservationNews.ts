import type { News } from '../push/news';
import type { ReservationEvent } from './reservation';

export const reservationNews: News<ReservationEvent> = {
  'reservation-news': (messenger, { reservation, message }) =>
    messenger.tellPassenger(reservation.passengerId, {
      type: 'RIDE_SCHEDULED',
      category: 'SHARED_RIDE',
      title: 'Tu viaje reservado',
      message,
      actionPath: '/passenger/(tabs)/profile/scheduled-rides',
    }),
};
