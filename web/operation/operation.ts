import { followConnectionMessages } from '@/core/api/connection';
import { serviceNow } from '@/core/api/serviceTime';
import { listenWebPush } from '@/core/push/webPush';
import { follow } from '@/core/tools/follow';
import { appState } from '@/device/app-state';
import { backButton } from '@/device/back-button';
import { haptics } from '@/device/haptics';
import { openPage } from '@/device/open-page';
import { reachability } from '@/device/reachability';
import { paymentDuePassengers } from '@/driver/journey/figures';
import { createNotices } from '@/driver/journey/notices';

import { createAnnouncements } from './announcements';
import { createCamera } from './camera';
import { createDayActions } from './dayActions';
import { isOnDuty, isOwned, mayRead } from './figures';
import { createFrame } from './frame';
import { isInstructionFollowed } from './instructions';
import { createOfferActions } from './offerActions';
import { createSender, followPosition } from './position';
import { createRefresh } from './refresh';
import { createSetup, type Driver, type SetupRequest } from './setup';
import { createWebStore, type WebState } from './state';
import { CASH_UNSURE, createStopActions } from './stopActions';

const CLOCK_MS = 1000;
const MESSAGE_MS = 4000;
const PASSING =
  /^(pago .*confirmado|bajada registrada|pasajero a bordo|recorrido recuperado|jornada iniciada)/i;

export type WebOperation = ReturnType<typeof createWebOperation>;

/**
 * A driver's whole workday in one page: the preparation, the running journey and the end. The page
 * can act only while it is visible, online and the only one. It runs from `start` until the
 * function that `start` returns is called.
 */
export function createWebOperation(driver: Driver, request: SetupRequest = {}) {
  const store = createWebStore({ hasPhoto: driver.hasPhoto });
  const { getState: get, setState: set } = store;
  const { owner } = driver;
  const looks = createRefresh(store, owner);
  const frame = createFrame(store, owner, looks);
  const sender = createSender(store, looks);
  const setup = createSetup(store, driver, request);
  const camera = createCamera(store);
  const { followOffers, ...offers } = createOfferActions(frame, owner);
  const { followAnnouncements, noteGivenUp } = createAnnouncements(store);
  const { followNews, ...notices } = createNotices<WebState>({
    store,
    get,
    set,
    isOwn: isOwned,
    mayRead,
    feelStop() {
      haptics.vibrate([0, 180, 80, 180]);
      openPage.ring();
    },
    feelPayment: () => haptics.vibrate([0, 120, 60, 120]),
  });
  let heardAt: number | undefined;

  /**
   * Whether the driver may leave the map. If the unit is at work here, they may not, and the panel
   * opens with the buttons for a break and for the end.
   */
  function mayLeave(): boolean {
    if (!isOnDuty(get())) return true;
    set({
      expanded: true,
      message: 'Pausa o finaliza tu jornada antes de salir del mapa.',
    });
    return false;
  }

  function start(): () => void {
    const clock = setInterval(() => set({ nowMs: serviceNow() }), CLOCK_MS);
    const see = () => set({ visible: appState.current() === 'active' });
    const connect = (reachable: boolean | null) => set({ online: reachable !== false });
    see();
    reachability.current().then(connect, () => undefined);
    const ends = [
      () => clearInterval(clock),
      appState.subscribe(see),
      reachability.subscribe(connect),
      follow(
        store,
        ({ focused }) => focused,
        (isFocused) => {
          if (!isFocused) return undefined;
          const giveBack = openPage.claim(`kelto-driver:${owner}`, (claim) => set({ claim }));
          return () => {
            giveBack();
            set({ claim: null });
          };
        },
      ),
      followPosition(store),
      looks.followUnit(),
      sender.followDuty(),
      followNews(),
      followOffers(),
      followAnnouncements(),
      openPage.allowSound(),
      camera.followUnit(),
      follow(
        store,
        (state) => state.focused && isOnDuty(state),
        (isWorking) => {
          if (!isWorking) return undefined;
          const allow = [openPage.askBeforeLeaving(), backButton.onPress(mayLeave)];
          return () => allow.forEach((end) => end());
        },
      ),
      follow(
        store,
        (state) => (PASSING.test(state.message) || isInstructionFollowed(state)) && state.message,
        (isDone) => {
          if (!isDone) return undefined;
          const timer = setTimeout(() => set({ message: '' }), MESSAGE_MS);
          return () => clearTimeout(timer);
        },
      ),
      // Clear the message about unconfirmed cash if it turns out to be confirmed, and only the
      // answer was lost.
      follow(
        store,
        (state) => paymentDuePassengers(state).length,
        () => {
          if (get().message === CASH_UNSURE) set({ message: '' });
        },
      ),
      followConnectionMessages(
        store,
        ({ message }) => message,
        () => set({ message: '' }),
      ),
      listenWebPush(({ targetMode }) => {
        if (targetMode === 'driver') void looks.refreshIfSeen();
      }),
    ];
    void setup.load();
    return () => {
      setup.leave();
      looks.drop();
      ends.forEach((end) => end());
    };
  }

  return {
    store,
    start,
    /** Reports whether the driver sees this screen or another one covers it. */
    focus: (focused: boolean) => set({ focused }),
    /** Receives the events of the driver's channel. */
    hear(event: { receivedAt: number } | null) {
      if (!event || event.receivedAt === heardAt) return;
      heardAt = event.receivedAt;
      void looks.refreshIfSeen();
    },
    mayLeave,
    actions: {
      refresh: looks.refresh,
      refreshIfIdle: looks.refreshIfIdle,
      say: frame.say,
      toggleExpanded: () => set({ expanded: !get().expanded }),
      toggleControls: () => set({ controlsOpen: !get().controlsOpen }),
      openUnpaid: (unpaidIsOpen: boolean) => set({ unpaidIsOpen }),
      selectPassenger: (selectedPassengerId: string) => set({ selectedPassengerId, message: '' }),
      /** Opens a request to get off, which then doesn't open by itself any more. */
      readNotice: (noticeId: string, selectedPassengerId: string) =>
        set({ openedNotices: [...get().openedNotices, noticeId], selectedPassengerId }),
      loadSetup: setup.load,
      chooseUnit: setup.chooseUnit,
      chooseTrayecto: setup.chooseTrayecto,
      chooseDirection: setup.chooseDirection,
      toggleAir: setup.toggleAir,
      askForPosition: setup.askForPosition,
      ...createDayActions(frame, sender, driver),
      ...createStopActions(frame, noteGivenUp),
      ...offers,
      ...notices,
      ...camera,
    },
  };
}
