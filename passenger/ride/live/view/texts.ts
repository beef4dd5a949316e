import { codeOf } from '@/domain/tripPayment';
import { clockTime, instantOf, theTime, venezuelaClock } from '@/domain/venezuelaTime';

import { FREE_RIDE_COPY } from '../../payment/paymentTexts';
import { shortAddress } from '../../places';
import { isAboardStage } from '../../stage';
import { stageHeadline } from '../../walk/stageTexts';
import {
  isAtMeetingPoint,
  isDriverWaiting,
  isPickupMissed,
  silentSince,
  isWalking,
  mayBeAtMeetingPoint,
  pickupWait,
  rideStage,
  stopOf,
} from '../figures';
import type { LiveRideState } from '../state';

/** The texts of the live ride's panel. */

function kicker(state: LiveRideState): string {
  const stage = rideStage(state);
  if (stage === 'SEARCHING') return 'SOLICITUD ENVIADA';
  if (stage === 'COMPLETED') return 'VIAJE FINALIZADO';
  return isAboardStage(stage) ? 'A BORDO' : 'KELTO CONFIRMADO';
}

function connection(state: LiveRideState): string {
  const stage = rideStage(state);
  if (stage === 'COMPLETED') return 'Finalizado';
  if (isDriverWaiting(state)) return `Espera · ${pickupWait(state).text}`;
  return state.isLive ? 'En vivo' : 'Actualizando';
}

/** The headline for the ride's current stage. Without a ride, it asks for a destination. */
export function rideHeadline(state: LiveRideState, isForVehicle = false) {
  // A vehicle that has passed by or gone silent is neither near nor on its way.
  if (isPickupMissed(state)) return { title: '¿Tu KELTO pasó de largo?', subtitle: WAY_OUT };
  if (silentSince(state)) return { title: 'Sin noticias de tu KELTO', subtitle: WAY_OUT };
  const stage = rideStage(state);
  if (stage === 'MATCHED' && mayBeAtMeetingPoint(state)) return WAIT_THERE;
  return stageHeadline({
    isForVehicle,
    stage,
    ride: state.ride,
    isWalking: isWalking(state),
    isAtMeetingPoint: isAtMeetingPoint(state),
  });
}

const WAY_OUT = 'Puedes cancelar o buscar otro.';

const WAIT_THERE = {
  title: 'Tu Kelto va por ti',
  subtitle: 'Espéralo en el punto de encuentro.',
};

const CANCELLING = { title: 'Cancelando tu solicitud…', subtitle: 'Un momento, por favor.' };

const LONG_SEARCH_MS = 240_000;

/** Until when a long search lasts, so that nobody has to watch its countdown. */
function longSearch({ ride }: Pick<LiveRideState, 'ride'>): string {
  if (ride?.status !== 'SEARCHING') return '';
  const end = instantOf(ride.expiresAt);
  const isLong = end - instantOf(ride.createdAt) > LONG_SEARCH_MS;
  return isLong ? `Buscamos hasta ${theTime(clockTime(venezuelaClock(end)))}` : '';
}

export function headerTexts(state: LiveRideState) {
  const { ride } = state;
  const stage = rideStage(state);
  const { title, subtitle } = rideHeadline(state);
  const target = ride?.quickTarget;
  const isDirected = stage === 'SEARCHING' && target?.unitId && !target.automaticSelection;
  const until = longSearch(state);
  return {
    kicker: `${ride?.demo && !ride.presentation ? 'DEMO · ' : ''}${kicker(state)}`,
    title,
    subtitle: isDirected
      ? `Te avisaremos cuando acepte. ${until}`.trim()
      : until
        ? `Te avisaremos. ${until}`
        : subtitle,
    connection: connection(state),
    // A search that was given up while its request was being sent is shown until it is cancelled.
    ...(stage === 'SEARCHING' && state.cancelling && CANCELLING),
  };
}

/** The name of the meeting point, from the map or else from the ride's record. */
export const meetingPlace = ({ ride, walk }: Pick<LiveRideState, 'ride' | 'walk'>): string =>
  walk.meetingPointLabel || stopOf(ride, 'PICKUP')?.label || '';

const pickupLabel = (state: Pick<LiveRideState, 'ride' | 'walk'>): string =>
  meetingPlace(state) ||
  state.ride?.pickupExperience?.meetingPoint?.label ||
  state.ride?.originLabel ||
  '';

export function routeLine(state: LiveRideState) {
  const { ride } = state;
  const isAboard = isAboardStage(rideStage(state));
  return {
    from: isAboard
      ? 'En recorrido'
      : `Recogida · ${shortAddress(pickupLabel(state), 'Punto de recogida')}`,
    to: ride?.quickTarget?.flexibleDropoff
      ? 'Parada libre dentro del trayecto'
      : shortAddress(ride?.destinationLabel, 'Destino acordado'),
  };
}

/**
 * During the search, a text that says that there is nothing to pay yet. After that "CARD", or null
 * if the payment card has nothing to say.
 */
export function paymentView({ ride }: Pick<LiveRideState, 'ride'>) {
  if (!ride) return null;
  const stage = rideStage({ ride });
  const [method, status] = [codeOf(ride.paymentMethod), codeOf(ride.paymentStatus)];
  if (stage === 'SEARCHING') {
    if (ride.freeRide) return FREE_RIDE_COPY;
    return method === 'KELTO_BALANCE' && status === 'HELD'
      ? 'Saldo reservado · Se aplica al abordar.'
      : 'Aún no tienes que pagar.';
  }
  if (ride.demo) return null;
  const isOpen = stage !== 'COMPLETED' || method === 'PAGO_MOVIL' || status === 'DUE';
  return isOpen || (method === 'KELTO_BALANCE' && status === 'PAID') ? 'CARD' : null;
}

/**
 * Whether the passenger can allow automatic boarding. It only works for a single seat that is paid
 * from the balance.
 */
export const canBoardByPosition = ({ ride }: Pick<LiveRideState, 'ride'>): boolean =>
  ride !== null &&
  !ride.demo &&
  ride.status === 'MATCHED' &&
  ride.paymentMethod === 'KELTO_BALANCE' &&
  ride.paymentStatus === 'HELD' &&
  (ride.partySize ?? 1) === 1 &&
  (ride.riderCount ?? 1) === 1 &&
  !ride.exclusiveRide;
