import { driverMessageTag, type PassengerMessageType } from '@/domain/messages';
import { activeStopNotice } from '@/domain/stopNotices';

import type { RideEvent } from '../events';
import { bolivars, dollars } from '../ledger/money';
import type { Messenger } from '../push/messenger';
import type { News } from '../push/news';
import type { Message } from '../push/notifications';
import { walkBetween } from '../quotes/quoteRecord';
import { publicPlaces } from './publicPlaces';
import { dropoffPoint, dueSurcharge, isUnpaidTrip } from './ride';
import type { Ride } from './ride';
import { cashDue } from './rideMoney';

const tellRider = (
  messenger: Messenger,
  { passengerId, trial }: Ride,
  {
    title,
    ...message
  }: Pick<Message, 'title' | 'message' | 'actionPath'> & { type: PassengerMessageType },
) =>
  messenger.tellPassenger(passengerId, {
    category: 'SHARED_RIDE',
    // Mark trial runs, so that nobody goes out to meet a vehicle that doesn't exist. People who
    // present the app know that.
    title: trial && !trial.presentation ? `DEMO · ${title}` : title,
    ...message,
  });

function farewell(ride: Ride): string {
  const surcharge = dueSurcharge(ride);
  if (surcharge) {
    const { method, cents, amountVes } = surcharge;
    const amount = method === 'CASH' ? bolivars(amountVes) : dollars(cents);
    // In the past tense, since the driver may confirm it before the passenger reads this.
    return `Quedó pendiente el recargo de ${amount}. Revísalo en Actividad.`;
  }
  return isUnpaidTrip(ride) && !ride.trial
    ? 'Falta confirmar tu pago. Revísalo en tu viaje.'
    : 'Cuéntanos cómo te fue.';
}

/**
 * Tells the passenger to set out, since the vehicle may already be close when the next notification
 * comes. Empty if they needn't walk. The passenger of a reserved ride has been told before, and has
 * to be there at the agreed time. In a trial run, no vehicle comes.
 *
 * After a search that took longer than the walk, the passenger may be there already. Their phone
 * only reports where it is once a driver has accepted.
 */
function walkNow(ride: Ride, now: number): string {
  const { trial, agreedAt, createdAt, origin, meetingPoint } = ride;
  const { walkDurationMinutes: minutes } = walkBetween(origin, meetingPoint);
  if (minutes === 0 || trial || agreedAt !== undefined) return '';
  return now - createdAt < minutes * 60_000
    ? `Camina ${minutes} min hasta ${meetingPoint.label}.`
    : `Ve a ${meetingPoint.label} si no estás allí.`;
}

/** The walk after the ride. Empty if the passenger gets off at their destination. */
function walkLater(ride: Ride): string {
  const { lat, lng, label } = ride.destination;
  const place = dropoffPoint(ride);
  if (!place || lat === undefined || lng === undefined) return '';
  const { walkDurationMinutes: minutes } = walkBetween(place, { lat, lng });
  return minutes === 0 ? '' : `Desde allí caminas ${minutes} min hasta ${label}.`;
}

/**
 * Only rides with a free drop-off can be changed. So the vehicle stops nowhere by itself, unless the
 * passenger had asked for a stop before.
 */
const howToGetOff = ({ stopRequest }: Ride): string =>
  activeStopNotice(stopRequest) ? 'Bajas donde pediste antes.' : 'Avisa dónde quieres bajar.';

function whyUnchanged({ stopChange }: Ride): string {
  if (stopChange?.isUnaffordable) return 'No tienes saldo suficiente para el cambio.';
  return stopChange?.status === 'REJECTED'
    ? 'Tu conductor rechazó el cambio.'
    : 'Tu conductor no respondió.';
}

export const rideNews: News<RideEvent> = {
  'ride-matched': (messenger, { ride, unit }) => {
    messenger.send(ride.passengerId, 'kelto:ride:matched', { id: ride.id });
    const both = { unitId: unit.id, requestId: ride.id };
    messenger.send(unit.driverId, 'kelto:passenger:assigned', both);

    const driver = messenger.world.accounts.get(unit.driverId);
    // Phones cut long texts, so what the passenger has to do comes first.
    const texts = [
      ride.wasFoundLate ? 'Si ya no viajas, cancela.' : '',
      walkNow(ride, messenger.world.clock.now()),
      `${driver?.name ?? 'Tu conductor'} aceptó tu solicitud.`,
    ];
    tellRider(messenger, ride, {
      type: 'RIDE_MATCHED',
      title: 'Tu Kelto va en camino',
      message: texts.filter(Boolean).join(' '),
    });
    const data = { type: 'PASSENGER_ASSIGNED', ...both } as const;
    messenger.tellDriver(unit.driverId, 'Pasajero asignado', publicPlaces(ride).pickup.label, data);
  },

  'ride-changed': (messenger, { ride }) => {
    messenger.send(ride.passengerId, 'kelto:ride:updated', { id: ride.id });
    const unit = messenger.world.units.get(ride.unitId);
    if (!unit) return;
    const both = { unitId: unit.id, requestId: ride.id };
    messenger.send(unit.driverId, 'kelto:journey:updated', both);
  },

  // The passenger's screens are updated by `ride-changed`.
  'ride-paid': (messenger, { ride }) => {
    const unit = messenger.world.units.get(ride.unitId);
    if (!unit) return;
    messenger.send(unit.driverId, 'fare:charge', { unitId: unit.id, requestId: ride.id });
  },

  'ride-refunded': (messenger, { ride, cents }) =>
    messenger.tellPassenger(ride.passengerId, {
      type: 'REFUND',
      category: 'SHARED_RIDE_REFUND',
      title: 'Devolvimos tu dinero',
      message: `Tienes ${dollars(cents)} de vuelta en tu saldo.`,
    }),

  'passenger-asks': (messenger, { ride, message }) => {
    const unit = messenger.world.units.get(ride.unitId);
    if (!unit) return;
    const data = { type: 'JOURNEY_UPDATED', unitId: unit.id } as const;
    // Once the ride is over, the operation screen no longer shows that its cash isn't confirmed.
    const isOnlyHere = ride.status === 'COMPLETED' && cashDue(ride) > 0;
    const lasts = isOnlyHere ? { tag: driverMessageTag(unit.driverId) + ride.id } : {};
    messenger.tellDriver(unit.driverId, 'Aviso de tu pasajero', message, data, lasts);
  },

  'vehicle-near': (messenger, { ride }) =>
    tellRider(messenger, ride, {
      type: 'DRIVER_NEAR',
      title: 'Tu Kelto está cerca',
      message:
        ride.pickupMode === 'AUTO_DETOUR'
          ? `Te recoge en ${ride.meetingPoint.label}.`
          : 'Acércate al punto de encuentro.',
    }),

  'vehicle-arrived': (messenger, { ride }) =>
    tellRider(messenger, ride, {
      type: 'DRIVER_ARRIVED',
      title: 'Tu Kelto llegó',
      message: `Te espera en ${ride.meetingPoint.label}.`,
    }),

  // The passenger may only have put their phone away.
  'driver-silent': (messenger, { ride }) =>
    tellRider(messenger, ride, {
      type: 'WARNING',
      title: 'Sin noticias de tu KELTO',
      message: 'Puedes cancelar o buscar otro.',
      actionPath: '/passenger/(tabs)/routes?view=live',
    }),

  // The passenger's screen has promised this notification, and most have put their phone away by
  // then.
  'dropoff-near': (messenger, { ride }) =>
    tellRider(messenger, ride, {
      type: 'RIDE_NEAR_DESTINATION',
      title: 'Tu bajada está cerca',
      message: walkLater(ride) || 'Prepárate para finalizar el recorrido.',
    }),

  // The request has ended. Passengers who have put their phone away would miss their stop.
  'stop-declined': (messenger, { ride }) =>
    tellRider(messenger, ride, {
      type: 'WARNING',
      title: 'Sigues a bordo',
      message: 'Tu aviso de bajada terminó. Si quieres bajar, avisa otra vez.',
      actionPath: '/passenger/(tabs)/routes?view=live',
    }),

  'change-declined': (messenger, { ride }) =>
    tellRider(messenger, ride, {
      type: 'WARNING',
      title: 'Tu parada no cambió',
      message: `${howToGetOff(ride)} ${whyUnchanged(ride)}`,
      actionPath: '/passenger/(tabs)/routes?view=live',
    }),

  // Nothing else reminds passengers of a transfer that they haven't made, or tells them that the
  // driver hasn't confirmed their cash. A tap shows how to pay, and asks for the rating.
  'ride-completed': (messenger, { ride }) =>
    tellRider(messenger, ride, {
      type: 'RIDE_COMPLETED',
      title: 'Viaje completado',
      message: farewell(ride),
      actionPath: `/passenger/(tabs)/routes?rate=${ride.id}`,
    }),

  'ride-cancelled': (messenger, { ride, reason }) =>
    tellRider(messenger, ride, {
      type: 'RIDE_CANCELLED',
      title: 'Tu viaje fue cancelado',
      message: reason,
    }),

  'ride-expired': (messenger, { ride }) =>
    tellRider(messenger, ride, {
      type: 'RIDE_EXPIRED',
      title: 'No encontramos un Kelto',
      // The reason is set if only one driver was asked and isn't coming. Another one may come at
      // once.
      message: `${ride.endReason ?? ''} Puedes intentarlo de nuevo.`.trim(),
      actionPath: '/passenger/(tabs)/routes',
    }),
};

export const isRideEvent = (event: { type: string }): event is RideEvent =>
  Object.hasOwn(rideNews, event.type);
