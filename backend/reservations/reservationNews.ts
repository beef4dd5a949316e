import { promiseTag, reservationTag } from '@/domain/messages';
import { clockTime, theTime, venezuelaClock, venezuelaTime } from '@/domain/venezuelaTime';

import { iso } from '../clock';
import type { ReservationEvent } from '../events';
import type { Messenger } from '../push/messenger';
import type { News } from '../push/news';
import { othersFrom } from '../rides/aim';
import { publicPlaces } from '../rides/publicPlaces';
import { ABSENCES, isObstacle, OBSTACLES } from './absences';
import { rideInstead } from './attendance';
import { awaitsAnother } from './commitment';
import { LATE_MS } from './hours';
import { leadsThere } from './oldLines';
import type { Reservation } from './reservation';
import { lineOf } from './reservationRecord';

const timeOf = ({ scheduledAt }: Reservation) => venezuelaTime(iso(scheduledAt));

/** Until when news of a reservation matter to somebody whose browser was offline. */
const untilOf = ({ scheduledAt }: Reservation) => scheduledAt + LATE_MS;

const pickupOf = ({ wishes }: Reservation) => publicPlaces(wishes).pickup.label;

/** Names the passenger by time and place, since two may have reserved the same time. */
const yourPassenger = (reservation: Reservation) =>
  `Tu pasajero del ${timeOf(reservation)} en ${pickupOf(reservation)}`;

/** Keeps a driver who needn't pick up one passenger from forgetting another one. */
const othersWait = ({ world }: Messenger, reservation: Reservation, driverId: string) =>
  awaitsAnother(world, reservation, driverId) ? ' Otro pasajero te espera a esa hora.' : '';

/**
 * The text begins with the time of the reservation, and a tap opens it, since some passengers have
 * many.
 */
const tellPassenger = (
  messenger: Messenger,
  reservation: Reservation,
  message: string,
  actionPath = `/passenger/(tabs)/profile/scheduled-rides?reservation=${reservation.id}`,
) =>
  messenger.tellPassenger(
    reservation.passengerId,
    {
      type: 'RIDE_SCHEDULED',
      category: 'SHARED_RIDE',
      title: 'Tu viaje reservado',
      message: `${timeOf(reservation)} · ${message}`,
      actionPath,
    },
    { tag: reservationTag(reservation.passengerId, reservation.id), until: untilOf(reservation) },
  );

/**
 * Without a unit and a request, a tap opens the driver's home, which shows their next reservation.
 */
const tellDriver = (
  messenger: Messenger,
  { reservation, driverId }: { reservation: Reservation; driverId: string },
  title: string,
  message: string,
  request: { unitId?: string; requestId?: string } = {},
) =>
  messenger.tellDriver(
    driverId,
    title,
    message,
    { type: 'JOURNEY_UPDATED', ...request },
    {
      tag: promiseTag(driverId, reservation.id),
      // A request only waits for minutes.
      ...(!request.requestId && { until: untilOf(reservation) }),
    },
  );

/** The request that a tap opens. */
const requestOf = ({ unitId, rideId }: Reservation) =>
  unitId && rideId ? { unitId, requestId: rideId } : {};

export const reservationNews: News<ReservationEvent> = {
  'reservation-news': (messenger, { reservation, message }) =>
    tellPassenger(messenger, reservation, message),

  // A tap opens the other ride, where the passenger can confirm that they have arrived. If the
  // driver has never reported them aboard, they can only cancel it.
  'reservation-held-up': (messenger, { reservation }) => {
    const rides = messenger.world.liveRidesOfPassenger(reservation.passengerId);
    const wayOut = rides.some(({ boardedAt }) => boardedAt !== null)
      ? 'Si ya llegaste, toca aquí y confírmalo.'
      : 'Si ese viaje ya terminó, toca aquí y cancélalo.';
    const message = `Podrás activarlo cuando termine tu otro viaje. ${wayOut}`;
    tellPassenger(messenger, reservation, message, '/passenger/(tabs)/routes?view=live');
  },

  // Notify the chosen drivers, because they lose the ride if they look into their agenda too late.
  // Nobody else is asked in the meantime.
  'promise-wanted': (messenger, { reservation, driverId }) => {
    const { occurrenceCount: count, preference } = reservation;
    // Each ride of a series must be accepted separately. If the driver accepted only the first, the
    // passenger would wait in vain for the others.
    const [first, answer] =
      count > 1 ? [`${count} veces, la primera el`, 'Responde a cada viaje'] : ['el', 'Respóndele'];
    const [title, others] =
      preference === 'DRIVER'
        ? ['Un pasajero te ha elegido', '']
        : ['Un pasajero te tiene entre sus favoritos', ': va con el primero que acepte'];
    const message = `Quiere viajar contigo ${first} ${timeOf(reservation)} desde ${pickupOf(reservation)}, trayecto ${lineOf(reservation)}. ${answer} en tu agenda${others}.`;
    tellDriver(messenger, { reservation, driverId }, title, message);
  },

  'promise-due': (messenger, { reservation, driverId }) => {
    const message = `Recoges a tu pasajero el ${timeOf(reservation)} en ${pickupOf(reservation)}, trayecto ${lineOf(reservation)}. Confirma tu asistencia y conéctate a tiempo.`;
    tellDriver(messenger, { reservation, driverId }, 'Tu viaje reservado', message);
  },

  'promise-missed': (messenger, { reservation, driverId, why }) => {
    const isSearching = reservation.state === 'ACTIVATED';
    const state = isSearching ? 'ya pidió su viaje, pero' : 'no puede activar su viaje:';
    const message = `${yourPassenger(reservation)} ${state} ${OBSTACLES[why]}`;
    tellDriver(messenger, { reservation, driverId }, 'Tu pasajero te espera', message);
  },

  'promise-unanswered': (messenger, { reservation, driverId }) => {
    const message = `${yourPassenger(reservation)} ya pidió su viaje y espera tu respuesta.`;
    tellDriver(
      messenger,
      { reservation, driverId },
      'Tu pasajero te espera',
      message,
      requestOf(reservation),
    );
  },

  // The passenger can still begin the ride, and the driver is then told, wherever they are.
  'promise-idle': (messenger, { reservation, driverId }) => {
    const why = rideInstead(messenger.world, reservation)
      ? 'ya tiene otro viaje'
      : 'no activó su viaje a tiempo';
    const message = `${yourPassenger(reservation)} ${why}. No tienes que esperarlo: si todavía activa su reserva, te avisamos.`;
    tellDriver(messenger, { reservation, driverId }, 'No esperes a tu pasajero', message);
  },

  'reservation-opened': (messenger, { reservation, why, driverId }) => {
    const { world } = messenger;
    const ride = world.rides.get(reservation.rideId);
    const from = ride ? othersFrom(world, ride) : 0;
    const later =
      from > world.clock.now() ? ` desde ${theTime(clockTime(venezuelaClock(from)))}` : '';
    tellPassenger(messenger, reservation, `${ABSENCES[why]} Buscamos otro${later || '.'}`);
    if (!driverId) return;
    // Say why the request can't reach the driver. Otherwise, a driver on a break would wait for it.
    const obstacle = isObstacle(why) ? `, pero ${OBSTACLES[why]}` : '.';
    const message = `Tu pasajero del ${timeOf(reservation)} ya pidió su viaje${obstacle} Preguntamos también a otros conductores${later}; si te llega la solicitud, aún puedes llevarlo.`;
    // A driver who hasn't answered yet can still accept the request.
    const request = why === 'SILENT' ? requestOf(reservation) : {};
    tellDriver(
      messenger,
      { reservation, driverId },
      'Preguntamos a otros conductores',
      message,
      request,
    );
  },

  'reservation-passed-on': (messenger, { reservation, driverId }) => {
    const message = `${yourPassenger(reservation)} viaja con otro conductor. Ya no tienes que recogerlo.${othersWait(messenger, reservation, driverId)}`;
    tellDriver(messenger, { reservation, driverId }, 'Ya no recoges a tu pasajero', message);
  },

  'reservations-cancelled': (messenger, { driverId, reservations }) => {
    // The driver may already be on the way to the earliest one, so name it and replace its message.
    const [reservation] = reservations.toSorted((a, b) => a.scheduledAt - b.scheduledAt);
    if (!reservation) return;
    const count = reservations.length;
    const first = `${timeOf(reservation)} en ${pickupOf(reservation)}`;
    const tell = (title: string, message: string) =>
      tellDriver(messenger, { reservation, driverId }, title, message);
    if (leadsThere(reservation.wishes)) {
      const which =
        count > 1 ? `${count} viajes reservados, el primero el ${first}` : `su viaje del ${first}`;
      const others = othersWait(messenger, reservation, driverId);
      tell('Tu pasajero canceló', `Tu pasajero canceló ${which}.${others}`);
    } else {
      const which =
        count > 1
          ? `${count} de tus viajes reservados, el primero el ${first},`
          : `tu viaje reservado del ${first}`;
      tell('Viaje reservado cancelado', `Cancelamos ${which} porque cambió el trayecto.`);
    }
  },
};
