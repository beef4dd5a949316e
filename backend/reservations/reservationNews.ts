import { venezuelaTime } from '@/domain/venezuelaTime';

import { iso } from '../clock';
import type { News } from '../push/news';
import type { Reservation } from './reservation';

export type ReservationEvent =
  | { type: 'reservation-news'; reservation: Reservation; message: string }
  /** By their passenger, all at once; this driver had promised to come. */
  | { type: 'reservations-cancelled'; driverId: string; reservations: readonly Reservation[] };

export const reservationNews: News<ReservationEvent> = {
  'reservation-news': (messenger, { reservation, message }) =>
    messenger.tellPassenger(reservation.passengerId, {
      type: 'RIDE_SCHEDULED',
      category: 'SHARED_RIDE',
      title: 'Tu viaje reservado',
      message,
      actionPath: '/passenger/(tabs)/profile/scheduled-rides',
    }),

  // Without a unit it leads home, where the driver's next reservation stands.
  'reservations-cancelled': (messenger, { driverId, reservations }) => {
    const [first, ...others] = reservations;
    if (!first) return;
    const what =
      others.length > 0
        ? `${reservations.length} viajes reservados`
        : `su viaje del ${venezuelaTime(iso(first.scheduledAt))}`;
    messenger.tellDriver(driverId, 'Aviso de tu pasajero', `Tu pasajero canceló ${what}`, {
      type: 'JOURNEY_UPDATED',
    });
  },
};
