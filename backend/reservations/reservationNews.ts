import type { News } from '../push/news';
import type { Reservation } from './reservation';

export interface ReservationEvent {
  type: 'reservation-news';
  reservation: Reservation;
  message: string;
}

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
