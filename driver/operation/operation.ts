import { followConnectionMessages, reportConnection } from '@/core/api/connection';
import { serviceNow } from '@/core/api/serviceTime';
import { flushOfflineQueue } from '@/core/location/offlineQueue';
import { follow } from '@/core/tools/follow';
import { appState } from '@/device/app-state';
import { reachability } from '@/device/reachability';
import type { Reachable } from '@/device/reachability/types';
import { getKeltoAutopilotEnabled } from '@/driver/dispatch/autopilotFlag';
import { getStoredWorkZone } from '@/driver/journey/workZones';

import { createActionTools } from './actionTools';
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

const CLOCK_MS = 1000;
const LOOK_MS = { live: 15_000, alone: 5000 };
const TOAST_MS = 4000;

/** The state of the driver's live channel. */
export interface DriverChannel {
  connected: boolean;
  event: { receivedAt: number } | null;
  connectionEpoch: number;
  resync(): void;
}

interface Options {
  unitId: string;
  userId?: string;
  /** The direction's name, if the screen was opened with it. */
  zoneName?: string;
  services: OperationServices;
}

/**
 * Everything behind the operation screen: one store that all its components read, and the actions
 * that change it. It runs from `start` until the function that `start` returns is called, with or
 * without a screen.
 */
export function createOperation({ unitId, userId, zoneName, services }: Options) {
  const store = createOperationStore(unitId, zoneName);
  const looks = createRefresh(store);
  const tools = createActionTools(store, services, looks);
  const turn = createStopTurn(tools);
  const stops = createStopActions(tools, turn);
  const listedStops = createListedStopActions(tools, turn);
  const cash = createCashActions(tools);
  const offers = createOfferActions(tools);
  const unit = createUnitActions(tools, userId);
  const direction = createDirectionActions(tools);
  const notices = createNotices(tools);
  const { refresh, set, get } = tools;

  let channel: DriverChannel | null = null;
  let isRunning = false;

  /** Refreshes at once and then regularly, more often while there are no live updates. */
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
      // Keep messages about the lost connection until it is reported as restored.
      reportConnection(false);
      return;
    }
    const { remaining, processed } = await flushOfflineQueue();
    set({ pendingChanges: remaining });
    if (processed > 0) await refresh();
  }

  /** Catches up when the driver returns to the app. */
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
      followPosition(tools),
      followDriving(tools),
      followAlerts(tools),
      stops.followNextStop(),
      cash.followPayments(),
      offers.followOffers(),
      direction.followChoices(),
      notices.followNews(),
      unit.followBreak(),
      unit.followEnd(),
      unit.followMissingJourney(),
      unit.followSeats(),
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
    /** Receives the current state of the driver's channel. */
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
      answer: tools.answer,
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
      nameDirection: (zoneName: string) => set({ zoneName }),
      describeIncident: (change: Partial<Pick<OperationState, 'incidentType' | 'incidentNote'>>) =>
        set(change),
      complainOfMap: (text: string) => void speak(store, 'map', text),
      /** Clears the map's message, because it can guide the driver after all. */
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
