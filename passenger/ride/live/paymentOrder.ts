import { read } from '@/core/api/read';
import { follow } from '@/core/tools/follow';
import { messageOf } from '@/core/tools/useAction';
import type { RidePaymentOrder } from '@/domain/rides';
import { codeOf } from '@/domain/tripPayment';

import { ridePath } from '../ridePath';
import type { RideTools } from './rideTools';
import type { LiveRideState } from './state';

const PAUSE_MS = 5000;

/**
 * Everything that the screen shows of an order. An answer with the same key doesn't replace it, so
 * that nothing renders again.
 */
function paymentKey(order: RidePaymentOrder | null): string {
  const { id, amountVes, paidAt, expiresAt, payment } = { ...order } as Partial<FullOrder>;
  const { bankCode, phone, document, holder } = { ...payment } as Partial<FullOrder['payment']>;
  const texts = [paidAt, expiresAt, bankCode, phone, document, holder].map((each) => each ?? '');
  return JSON.stringify([id ?? '', codeOf(order?.status), Number(amountVes ?? 0), ...texts]);
}
type FullOrder = Extract<RidePaymentOrder, { id: string }>;

/**
 * Polls the transfer order of a ride until it is paid, with one request at a time. This only
 * happens while a screen with the ride is in front. Behind others, the last answer is kept.
 *
 * Once the ride is paid, the order is read in any case. Otherwise, a passenger with a bad
 * connection could come back to an order that still looks open, and pay a second time.
 */
export function followPaymentOrder({ store, get, set }: RideTools): () => void {
  function begin([rideId, isNeeded]: ReturnType<typeof dependsOn>) {
    if (!rideId) {
      set({ order: null, orderError: '', orderIsLoading: false });
      return undefined;
    }
    if (!isNeeded) return undefined;
    let isWanted = true;
    let timer: ReturnType<typeof setTimeout> | undefined;

    async function load() {
      try {
        const order = await read<RidePaymentOrder>(ridePath(rideId, 'payment'), { retry: false });
        if (!isWanted) return;
        const isNew = paymentKey(order) !== paymentKey(get().order);
        set({ orderError: '', ...(isNew && { order }) });
      } catch (failure) {
        if (!isWanted) return;
        // Keep a known order: the passenger needs its amount and account.
        const orderError = messageOf(failure, 'No pudimos consultar el pago todavía.');
        if (!get().order) set({ orderError });
      }
      set({ orderIsLoading: false });
      if (codeOf(get().order?.status) !== 'PAID') timer = setTimeout(() => void load(), PAUSE_MS);
    }

    if (!get().order) set({ orderIsLoading: true });
    void load();
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }
  return follow(store, dependsOn, begin);
}

const dependsOn = ({ ride, isSeen }: LiveRideState) => {
  const isPaidByTransfer =
    ride &&
    !ride.demo &&
    ride.status !== 'SEARCHING' &&
    codeOf(ride.paymentMethod) === 'PAGO_MOVIL';
  const isPaid = codeOf(ride?.paymentStatus) === 'PAID';
  return isPaidByTransfer
    ? ([ride.id, isSeen || isPaid, ride.status, ride.paymentStatus] as const)
    : ([''] as const);
};
