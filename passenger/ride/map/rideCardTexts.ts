import { routeFigures } from '../directions';
import { rideStage, stopOf } from '../live/figures';
import type { LiveRideState } from '../live/state';
import { meetingPlace } from '../live/view/texts';
import { shortAddress } from '../places';

/** What the cards under the planner's map say about a ride. */

type Told = Pick<LiveRideState, 'ride' | 'eta' | 'walk' | 'tripRoute' | 'isLive'>;

export interface CardHead {
  eyebrow: string;
  title: string;
  text: string;
  /**
   * Minutes until the next event, shown in a box. 0 while they aren't known, null if there is
   * nothing to wait for.
   */
  minutes?: number | null;
}

const joined = (...parts: (string | undefined | false)[]) => parts.filter(Boolean).join(' · ');

export function pickupHead(state: Told): CardHead {
  const { ride, eta } = state;
  const seats = ride?.riderCount || ride?.partySize || 1;
  const reserved = seats === 1 ? '1 puesto reservado' : `${seats} puestos reservados`;
  const stages: Partial<Record<string, [string, string]>> = {
    DRIVER_NEAR: ['KELTO CERCA', 'Está muy cerca de ti'],
    DRIVER_ARRIVED: ['TU KELTO LLEGÓ', 'Ya te está esperando'],
  };
  const [eyebrow, title] = stages[rideStage(state)] ?? [
    'KELTO ASIGNADO',
    'Tu Kelto está en camino',
  ];
  return {
    eyebrow,
    title,
    text: joined(
      eta ? `${eta.minutes} min` : 'Calculando llegada',
      eta !== null && `${eta.km.toFixed(1)} km`,
      ride?.exclusiveRide ? 'vehículo reservado para ti' : reserved,
    ),
    minutes: eta?.minutes ?? 0,
  };
}

/** Where the passenger meets the vehicle. */
export function meetingGuide({ ride, walk }: Told) {
  const { meters, minutes } = routeFigures(walk.route);
  const snapped = ride?.pickupSnapDistanceMeters;
  const place =
    meetingPlace({ ride, walk }) || 'Espera en el punto marcado para evitar desvíos del vehículo.';
  return {
    title: minutes ? `Camina ${minutes} min al punto de encuentro` : 'Dirígete al punto marcado',
    text: joined(
      meters
        ? `${Math.round(meters)} m a pie`
        : Boolean(snapped) && `≈ ${Math.round(snapped ?? 0)} m`,
      place,
    ),
  };
}

export function tripHead({ ride, tripRoute }: Told): CardHead {
  const { minutes } = routeFigures(tripRoute);
  const head = { eyebrow: 'EN VIAJE', minutes };
  if (ride?.quickTarget?.flexibleDropoff) {
    return {
      ...head,
      title: 'Parada libre en el trayecto',
      text: 'Avísale al conductor dónde quieres bajar.',
      minutes: null,
    };
  }
  return ride?.arrivalMode === 'DIRECT_DESTINATION'
    ? {
        ...head,
        title: `Vas hacia ${shortAddress(ride.destinationLabel, 'tu destino')}`,
        text: 'Seguimos tu recorrido hasta el destino.',
      }
    : {
        ...head,
        title: 'Tu bajada ya está marcada',
        text: 'Te avisaremos cuando estés cerca del punto de bajada.',
      };
}

/** A passenger who gets off along the trayecto is dropped off near their destination, not at it. */
function dropoffPlace(ride: Told['ride']): string {
  const destination = shortAddress(ride?.destinationLabel);
  if (!destination) return 'Tu punto de bajada';
  const isDirect = ride?.arrivalMode === 'DIRECT_DESTINATION';
  return isDirect ? destination : `Bajada cerca de ${destination}`;
}

export function dropoffRow({ ride, tripRoute, isLive }: Told) {
  const isDirect = ride?.arrivalMode === 'DIRECT_DESTINATION';
  const isFlexible = ride?.quickTarget?.flexibleDropoff;
  const km = routeFigures(tripRoute).meters / 1000;
  const left = km > 0 ? `${km.toFixed(1)} km restantes` : 'Actualizando recorrido';
  return {
    isDirect,
    label: isDirect ? 'DESTINO' : 'TU BAJADA',
    title: isFlexible
      ? 'Indica tu parada al conductor'
      : shortAddress(stopOf(ride, 'DROPOFF')?.label) || dropoffPlace(ride),
    text: joined(
      isFlexible ? 'Bajada dentro del trayecto' : left,
      isLive ? 'ubicación en vivo' : 'actualizando ubicación',
    ),
  };
}
