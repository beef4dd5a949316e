import { followConnectionMessages } from '@/core/api/connection';
import { serviceNow } from '@/core/api/serviceTime';
import { onAccountLeft } from '@/core/session/session';
import { follow } from '@/core/tools/follow';

import { isCompletedRide } from '../stage';
import { createRideActions } from './actions';
import { createAdoption } from './adoption';
import { createFollowing } from './following';
import { followGuidance } from './guidance';
import { followNews } from './notices';
import { followPaymentOrder } from './paymentOrder';
import { followPickup } from './pickupPosition';
import { createRideChannel } from './rideChannel';
import type { RideTools } from './rideTools';
import { createLiveRideStore } from './state';

const CLOCK_MS = 1000;

/**
 * The account's ride, from the search to the rating: a store that every screen with the ride reads,
 * and the passenger's actions. It runs while any such screen is open, even behind others.
 * `followToEnd` keeps it running under the other screens until the ride is over.
 */
export function createLiveRide() {
  const store = createLiveRideStore();
  const { getState: get, setState: set } = store;
  const adoption = createAdoption(store);
  const following = createFollowing(store, adoption);
  const tools: RideTools = {
    store,
    get,
    set,
    say: (message) => set({ message }),
    refresh: following.refresh,
    ...adoption,
    adoptRide: following.adoptRide,
  };
  const actions = createRideActions(tools);
  const channel = createRideChannel();
  let users = 0;
  let viewers = 0;
  let end = () => {};

  function run(): () => void {
    const tick = () => set({ nowMs: serviceNow() });
    // Update the time at once, since the store may not have run for hours.
    tick();
    const clock = setInterval(tick, CLOCK_MS);
    const stops = [
      () => clearInterval(clock),
      channel.store.subscribe(({ event, connected }, before) => {
        if (connected !== before.connected) set({ isLive: connected });
        if (event && event !== before.event) following.hear(event);
      }),
      channel.open(),
      following.followRide(),
      followPickup(tools),
      followPaymentOrder(tools),
      followGuidance(tools),
      followNews(tools),
      followConnectionMessages(
        store,
        ({ message }) => message,
        () => set({ message: '' }),
      ),
    ];
    void actions.readFavorites();
    return () => {
      stops.forEach((stop) => stop());
      set({ isLive: false });
    };
  }

  function start(): () => void {
    if (users === 0) end = run();
    users += 1;
    return () => {
      users -= 1;
      if (users === 0) end();
    };
  }

  return {
    store,
    actions,
    adoptRide: following.adoptRide,
    leave: adoption.leave,
    /**
     * Reports that a screen with the ride is in front. Returns a function that ends this. Screens
     * are counted, since the next one comes to the front before the last one leaves.
     */
    look(): () => void {
      viewers += 1;
      set({ isSeen: true });
      return () => {
        viewers -= 1;
        set({ isSeen: viewers > 0 });
      };
    },
    /**
     * Called by each screen that shows the ride. The store stops when the last of them has closed.
     */
    start,
    /**
     * Follows a ride to its end while no screen shows it. Otherwise, it would still seem to be
     * active when the passenger requests the next one, and would be shown instead of that.
     */
    followToEnd: () =>
      follow(
        store,
        ({ ride }) => ride !== null && !isCompletedRide(ride),
        (isOn) => (isOn ? start() : undefined),
      ),
  };
}

export type LiveRide = ReturnType<typeof createLiveRide>;

let current: LiveRide | null = null;
onAccountLeft(() => {
  current?.leave();
  current = null;
});

/** The ride of the signed-in account. */
export const accountRide = (): LiveRide => (current ??= createLiveRide());
