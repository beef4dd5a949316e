import { createStore } from 'zustand/vanilla';

import type { DriverNotificationEvent } from '@/core/push/driverPush';
import type { WorkZone } from '@/driver/journey/workZones';

export const SECTIONS = ['inicio', 'zonas', 'actividad', 'ganancias', 'perfil'] as const;
export type Section = (typeof SECTIONS)[number];

export type Direction = Pick<WorkZone, 'id' | 'code'>;

/** What the driver has chosen and done at the home. What the service knows stands in `homeAnswers.ts`. */
export interface HomeState {
  section: Section;
  /** "" until the driver has chosen one. */
  unitId: string;
  /** Chosen before the app was started anew; "" when there was none. */
  lastUnitId: string;
  /** "" until the driver has chosen one. */
  trayectoId: string;
  /** Kept while no list holds it, so that it comes back with the next one that does. */
  direction: Direction | null;
  /** A start, resume or stop is on its way. */
  busy: boolean;
  /** The driver came to "Ganancias" to pay. */
  paysDebtFirst: boolean;
  /** The driver came to "Zonas" by choosing a direction, and goes on with the button at the end. */
  hasJustChosen: boolean;
  sheet: 'alerts' | 'payout' | 'security' | null;
  /** Null until the phone has tried to register. */
  hearsAlerts: boolean | null;
  /** Newest first. */
  pushAlerts: DriverNotificationEvent[];
  alertsSeen: boolean;
}

const MOST_ALERTS = 30;

/** `ways` says in what the phone's home and the browser's differ. */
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
  };
}

export type StoreWith<Ways> = ReturnType<typeof createHomeStore<Ways>>;
