import { type DriverMessageType, promiseTag } from '@/domain/messages';
import { clockTime, theTime, venezuelaClock } from '@/domain/venezuelaTime';

import type { JourneyEvent } from '../events';
import type { News } from '../push/news';
import { promiseOf } from '../rides/aim';
import { publicPlaces } from '../rides/publicPlaces';
import { isOffered, takeNotice } from './offers';

const SHOWN_WITHIN_MS = 4000;

export const journeyNews: News<JourneyEvent> = {
  'journey-changed': (messenger, { unit }) =>
    messenger.send(unit.driverId, 'kelto:journey:updated', { unitId: unit.id }),

  // Without a unit, a tap opens the home, where the driver can pay.
  'credit-used-up': (messenger, { unit }) =>
    messenger.tellDriver(
      unit.driverId,
      'Sin margen para nuevas solicitudes',
      'Tu deuda llegó a su límite. Págala en Inicio para recibir más pasajeros.',
      { type: 'DEBT_LIMIT' },
    ),

  // Notify the driver of each request once, and only if no open app has shown it in the meantime.
  // The driver of a reserved ride is always notified, because on the screen it looks like any other
  // request.
  'ride-offered': (messenger, { unit, ride }) =>
    messenger.world.clock.after(SHOWN_WITHIN_MS, () => {
      if (!takeNotice(messenger.world, unit, ride)) return;
      const { pickup, dropoff } = publicPlaces(ride);
      const { driverId } = unit;
      const tell = (title: string, message: string, type: DriverMessageType, tag?: string) =>
        messenger.tellDriver(
          driverId,
          title,
          message,
          { type, unitId: unit.id, requestId: ride.id },
          { tag },
        );
      const promised = promiseOf(messenger.world, ride, unit);
      if (promised) {
        const time = theTime(clockTime(venezuelaClock(ride.agreedAt ?? 0)));
        const next = isOffered(messenger.world, unit, ride)
          ? 'Acepta su solicitud.'
          : 'Verás su solicitud cuando termines en esta parada.';
        const message = `Tu pasajero de ${time} ya pidió su viaje en ${pickup.label}. ${next}`;
        // This isn't a KELTO_CANDIDATE, because the notification of the next request would replace
        // it.
        tell('Tu viaje reservado', message, 'JOURNEY_UPDATED', promiseTag(driverId, promised.id));
      } else {
        const message = `${pickup.label} → ${dropoff.label}`;
        tell('Nueva solicitud', message, 'KELTO_CANDIDATE');
      }
    }),
};
