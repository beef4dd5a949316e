import { followConnectionMessages, reportConnection } from '@/core/api/connection';
import { serviceNow } from '@/core/api/serviceTime';
import { flushOfflineQueue } from '@/core/location/offlineQueue';
import { follow } from '@/core/tools/follow';
import { appState } from '@/device/app-state';
import { reachability } from '@/device/reachability';
import type { Reachable } from '@/device/reachability/types';
import { getKeltoAutopilotEnabled } from '@/driver/dispatch/autopilotFlag';
import { getStoredWorkZone } from '@/driver/journey/workZones';

import { followAlerts } from './alerts';
import { createCashActions } from './cashActions';
import { createDirectionActions } from './directionActions';
import { createListedStopActions } from './listedStopActions';
import { createNotices } from './notices';
import { createOfferActions } from './offerActions';
import { followDriving, followPosition } from './position';
import { createRefresh } from './refresh';
import type { OperationServices } from './services';
import { createOperationStore, type OperationState } from './state';
import { createStopActions } from './stopActions';
import { createStopTurn } from './stopTurn';
import { leavesByItself, speak, type Toast } from './toast';
import { createUnitActions } from './unitActions';
import { createWork } from './work';

const CLOCK_MS = 1000;
const LOOK_MS = { live: 15_000, alone: 5000 };
const TOAST_MS = 4000;

/** What the screen hears of the driver's channel. */
export interface DriverChannel {
  connected: boolean;
  event: { receivedAt: number } | null;
  connectionEpoch: number;
  resync(): void;
}

interface Options {
  unitId: string;
  userId?: string;
  /** The direction's name, when the opener knows it. */
  zoneName?: string;
  services: OperationServices;
}

/**
 * A running unit in its driver's hands: one store that every part of the screen reads, and the actions
 * that change it. It runs between `start` and the end that this returns, with or without a screen.
 */
export function createOperation({ unitId, userId, zoneName, services }: Options) {
  const store = createOperationStore(unitId, zoneName);
  const looks = createRefresh(store);
  const work = createWork(store, services, looks);
  const turn = createStopTurn(work);
  const stops = createStopActions(work, turn);
  const listedStops = createListedStopActions(work, turn);
  const cash = createCashActions(work);
  const offers = createOfferActions(work);
  const unit = createUnitActions(work, userId);
  const direction = createDirectionActions(work);
  const notices = createNotices(work);
  const { refresh, set, get } = work;

  let channel: DriverChannel | null = null;
  let isRunning = false;

  /** Looks at once and then again and again, more often while nobody tells of changes. */
  function keepLooking([, isLive]: readonly [boolean, boolean]) {
    void refresh(false);
    const timer = setInterval(
      () => void looks.refreshIfIdle(),
      isLive ? LOOK_MS.live : LOOK_MS.alone,
    );
    return () => clearInterval(timer);
  }

  async function onConnection(reachable: Reachable) {
    set({ online: reachable !== false });
    if (reachable === false) {
      // Messages about the failed connection stay until it is reported as back.
      reportConnection(false);
      return;
    }
    const { remaining, processed } = await flushOfflineQueue();
    set({ pendingChanges: remaining });
    if (processed > 0) await refresh();
  }

  /** The driver comes back to the app: time has passed. */
  function onReturn() {
    channel?.resync();
    services.recoverTracking().catch(() => undefined);
    void refresh();
  }

  async function readChoices() {
    const autopilot = await getKeltoAutopilotEnabled(userId);
    const zone = zoneName ? null : await getStoredWorkZone().catch(() => null);
    set({ autopilot, autopilotIsKnown: true, ...(zone && { zoneName: zone.name }) });
  }

  function start(): () => void {
    isRunning = true;
    const clock = setInterval(() => set({ nowMs: serviceNow() }), CLOCK_MS);
    const ends = [
      () => clearInterval(clock),
      reachability.subscribe((reachable) => void onConnection(reachable).catch(() => undefined)),
      appState.subscribe((activity) => activity === 'active' && onReturn()),
      follow(store, lookingDependsOn, keepLooking),
      follow(store, ({ toast }) => toast, clearLater),
      followConnectionMessages(
        store,
        ({ toast }) => toast?.text ?? '',
        () => set({ toast: null }),
      ),
      followPosition(work),
      followDriving(work),
      followAlerts(work),
      stops.followNextStop(),
      cash.followPayments(),
      offers.followOffers(),
      direction.followChoices(),
      notices.followNews(),
      unit.followBreak(),
      unit.followEnd(),
      unit.followMissingJourney(),
    ];
    void reachability.current().then(
      (reachable) => set({ online: reachable !== false }),
      () => undefined,
    );
    void readChoices();
    services.recoverTracking().catch(() => undefined);
    return () => {
      isRunning = false;
      ends.forEach((end) => end());
    };
  }

  function clearLater(toast: Toast | null) {
    if (!toast || !leavesByItself(toast)) return undefined;
    const timer = setTimeout(() => set({ toast: null }), TOAST_MS);
    return () => clearTimeout(timer);
  }

  return {
    store,
    start,
    /** Tells what the driver's channel says now. */
    hear(next: DriverChannel) {
      const last = channel;
      channel = next;
      const isNews = next.event && next.event.receivedAt !== last?.event?.receivedAt;
      const isNewLine = next.connectionEpoch > 0 && next.connectionEpoch !== last?.connectionEpoch;
      if (next.connected !== get().isLive) set({ isLive: next.connected });
      else if (isRunning && isNewLine) void refresh();
      else if (isRunning && isNews) looks.refreshForNews();
    },
    actions: {
      refresh: () => refresh(),
      answer: work.answer,
      dismissToast: () => set({ toast: null }),
      open: (sheet: NonNullable<OperationState['sheet']>) => set({ sheet, capacityIsOpen: false }),
      closeSheet: () => set({ sheet: null }),
      toggleCapacity: () => set({ capacityIsOpen: !get().capacityIsOpen }),
      openWait: () => set({ waitIsOpen: true }),
      closeWait: () => set({ waitIsOpen: false }),
      closeSummary: () => set({ summary: null }),
      /** Opens the dialog in which the driver confirms this passenger's cash. */
      confirmCashOf: (payingId: string) =>
        set({ payingId, sheet: null, selectedPassengerId: null }),
      confirmCashLater: () => set({ payingId: null }),
      nameDirection: (zoneName: string) => set({ zoneName }),
      describeIncident: (change: Partial<Pick<OperationState, 'incidentType' | 'incidentNote'>>) =>
        set(change),
      complainOfMap: (text: string) => void speak(store, 'map', text),
      /** The map leads after all. */
      forgiveMap: () => get().toast?.from === 'map' && set({ toast: null }),
      complainOfWay: (text: string) => void speak(store, 'way', text),
      ...stops,
      ...listedStops,
      ...cash,
      ...offers,
      ...unit,
      ...direction,
      ...notices,
    },
  };
}

export type Operation = ReturnType<typeof createOperation>;

const lookingDependsOn = ({ autopilot, isLive }: OperationState) => [autopilot, isLive] as const;
