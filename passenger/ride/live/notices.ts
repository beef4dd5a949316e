import { serviceNow } from '@/core/api/serviceTime';
import { follow } from '@/core/tools/follow';
import { haptics } from '@/device/haptics';
import { codeOf } from '@/domain/tripPayment';

import { stageForRide } from '../stage';
import { refreshTripsAndMoney } from './adoption';
import { canCancel, isAtMeetingPoint } from './figures';
import type { RideTools } from './rideTools';
import type { LiveRideState } from './state';

const RECENT_MS = 90_000;
const PAID_KNOCK = [0, 140];
const MEETING_KNOCK = [0, 180, 90, 260];
const ARRIVAL_KNOCK = [0, 650, 220, 650, 220, 900];

/**
 * Tells the passenger, once for each ride, that it is paid, that they have reached the meeting
 * point, that the driver is there, and that they can rate the trip.
 */
export function followNews({ store, get, set }: RideTools): () => void {
  let paidSeen: { rideId: string; paid: boolean } | null = null;
  let metRideId = '';
  let arrivedRideId = '';
  let ratedRideId = '';

  function tellPayment([rideId, paid, confirmedAt]: ReturnType<typeof payment>) {
    if (!rideId) {
      paidSeen = null;
      set({ paidNoticeIsWanted: false });
      return;
    }
    const age = serviceNow() - Date.parse(confirmedAt ?? '');
    const isRecent = age >= 0 && age < RECENT_MS;
    const isWatched = paidSeen?.rideId === rideId;
    const isNews = paid && (isWatched ? !paidSeen?.paid : isRecent);
    if (isNews) {
      haptics.vibrate(PAID_KNOCK);
      refreshTripsAndMoney();
      set({
        paidNoticeIsWanted: true,
        dialogs: get().dialogs.filter((each) => each !== 'payment'),
      });
    } else if (!isWatched) set({ paidNoticeIsWanted: false });
    paidSeen = { rideId, paid: paid || (isWatched && paidSeen?.paid === true) };
  }

  const stops = [
    follow(store, payment, tellPayment),
    follow(
      store,
      ({ ride }) => (ride && codeOf(ride.paymentMethod) === 'PAGO_MOVIL' ? ride.id : ''),
      () => set({ dialogs: get().dialogs.filter((each) => each !== 'payment') }),
    ),
    follow(
      store,
      (state) => (isAtMeetingPoint(state) ? state.ride?.id : ''),
      (rideId) => {
        if (!rideId || rideId === metRideId) return;
        metRideId = rideId;
        set({ walkMapIsFree: false });
        haptics.vibrate(MEETING_KNOCK);
      },
    ),
    follow(
      store,
      ({ ride }) => (ride && stageForRide(ride) === 'DRIVER_ARRIVED' ? ride.id : ''),
      (rideId) => {
        if (!rideId) set({ arrivalIsShown: false });
        else if (rideId !== arrivedRideId) {
          arrivedRideId = rideId;
          set({ arrivalIsShown: true });
          haptics.vibrate(ARRIVAL_KNOCK);
        }
      },
    ),
    // Close the dialog once the ride can't be cancelled any more, for example because the passenger
    // has boarded.
    follow(store, canCancel, (isOffered) => {
      if (!isOffered) set({ dialogs: get().dialogs.filter((each) => each !== 'cancel') });
    }),
    follow(store, toRate, (rideId) => {
      if (!rideId || rideId === ratedRideId) return;
      ratedRideId = rideId;
      set({ dialogs: [...get().dialogs, 'rating'] });
    }),
    follow(
      store,
      ({ ride }) =>
        ride && !ride.demo && ride.status === 'COMPLETED' ? `${ride.id} ${ride.paymentStatus}` : '',
      (ended) => {
        if (ended) refreshTripsAndMoney();
      },
    ),
  ];
  return () => stops.forEach((stop) => stop());
}

/** Whether the ride is paid, according to its own record or to its transfer order. */
function payment({ ride, order }: LiveRideState) {
  if (!ride || ride.demo) return ['', false, null] as const;
  const isOrderPaid =
    order !== null &&
    'requestId' in order &&
    order.requestId === ride.id &&
    codeOf(order.status) === 'PAID';
  const paid = codeOf(ride.paymentStatus) === 'PAID' || isOrderPaid;
  return [ride.id, paid, ride.paymentConfirmedAt] as const;
}

/** The ride to be rated. The question waits while the passenger is asking for help. */
const toRate = ({ ride, isSeen, dialogs }: LiveRideState) =>
  isSeen &&
  ride &&
  stageForRide(ride) === 'COMPLETED' &&
  !ride.driverRating &&
  !dialogs.includes('safety')
    ? ride.id
    : '';
