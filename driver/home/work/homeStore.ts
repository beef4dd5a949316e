import { createStore } from 'zustand/vanilla';

import type { DriverNotificationEvent } from '@/core/push/driverPush';
import type { JourneyPassenger } from '@/domain/journeys';
import { activePassenger } from '@/driver/journey/passengers';
import type { WorkZone } from '@/driver/journey/workZones';

export const SECTIONS = ['inicio', 'zonas', 'actividad', 'ganancias', 'perfil'] as const;
export type Section = (typeof SECTIONS)[number];

export type Direction = Pick<WorkZone, 'id' | 'code'>;

/** What the driver has chosen and done on the home screen. See also `homeAnswers.ts`. */
export interface HomeState {
  section: Section;
  /** "" until the driver has chosen one. */
  unitId: string;
  /** Kept from the last workday or the last run of the app, or "" if there was none. */
  lastUnitId: string;
  /** "" until the driver has chosen one. */
  trayectoId: string;
  /** Kept even while no list contains it, so that it returns with the next list that does. */
  direction: Direction | null;
  /** Whether the unit is just being started, resumed or stopped. */
  busy: boolean;
  /** The driver came to "Ganancias" to pay a debt. */
  paysDebtFirst: boolean;
  /** The driver has just chosen a direction, so "Zonas" opens at its end, at the next button. */
  hasJustChosen: boolean;
  sheet: 'alerts' | 'payout' | 'security' | null;
  /** Null until the phone has tried to register. */
  hearsAlerts: boolean | null;
  /** Newest first. */
  pushAlerts: DriverNotificationEvent[];
  alertsSeen: boolean;
}

const MOST_ALERTS = 30;

/** `ways` has the differences between the home on phones and in browsers. */
export function createHomeStore<Ways>(ways: Ways) {
  const store = createStore<HomeState>(() => ({
    section: 'inicio',
    unitId: '',
    lastUnitId: '',
    trayectoId: '',
    direction: null,
    busy: false,
    paysDebtFirst: false,
    hasJustChosen: false,
    sheet: null,
    hearsAlerts: null,
    pushAlerts: [],
    alertsSeen: false,
  }));
  const set = (patch: Partial<HomeState>) => store.setState(patch);
  return {
    ...store,
    ways,
    set,
    show: (section: Section) =>
      set({
        section,
        hasJustChosen: false,
        ...(section !== 'ganancias' && { paysDebtFirst: false }),
      }),
    showChoice: () => set({ section: 'zonas', hasJustChosen: true }),
    payDebt: (payable: boolean) => set({ section: 'ganancias', paysDebtFirst: payable }),
    openAlerts: () => set({ sheet: 'alerts', alertsSeen: true }),
    closeSheet: () => set({ sheet: null }),
    receive(event: DriverNotificationEvent) {
      const others = store.getState().pushAlerts.filter(({ id }) => id !== event.id);
      set({ pushAlerts: [event, ...others].slice(0, MOST_ALERTS), alertsSeen: false });
    },
    /** Removes the alerts about passengers who have cancelled or got off since. */
    forgetEnded(passengers: readonly JourneyPassenger[]) {
      const ended = passengers.filter((each) => !activePassenger(each));
      const { pushAlerts } = store.getState();
      const current = pushAlerts.filter(
        ({ data }) => !ended.some(({ requestId }) => requestId === data.requestId),
      );
      if (current.length < pushAlerts.length) set({ pushAlerts: current });
    },
  };
}

export type StoreWith<Ways> = ReturnType<typeof createHomeStore<Ways>>;
