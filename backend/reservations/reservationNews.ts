import { venezuelaTime } from '@/domain/venezuelaTime';

import { iso } from '../clock';
import type { ReservationEvent } from '../events';
import type { News } from '../push/news';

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
