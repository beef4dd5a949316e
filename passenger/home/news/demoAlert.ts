import { createStore } from 'zustand/vanilla';

import { serviceNow } from '@/core/api/serviceTime';
import { appState } from '@/device/app-state';
import { haptics } from '@/device/haptics';
import { freeSeats, type HomeUnit, isDemoUnit } from '@/passenger/maps/fleet';

import { eligibleNow } from '../state/boarding';
import type { HomeState } from '../state/homeState';
import { type AlertWishes, fitsWishes } from './nextAlertRules';
import { demoZoneId } from './watchRules';

/** An alert for a simulated vehicle. The service doesn't know about it. */
export interface DemoAlert extends Omit<AlertWishes, 'minutes'> {
  /** The account, trial run and trayecto for which it was set. */
  scope: string;
  targetZoneId: string;
  expiresAt: number;
}

interface State {
  alert: DemoAlert | null;
  foundId: string;
  message: string;
}

const NOTHING: State = { alert: null, foundId: '', message: '' };
const KNOCK = [0, 140];

export const demoTarget = ({ shown }: HomeState): string | undefined =>
  shown.demoDirection ? demoZoneId(shown.demoDirection) : shown.targetZoneId;

const scopeOf = ({ demo, shown }: HomeState, userId: string) =>
  `${userId}:${demo?.session.runId || 'local'}:${shown.route?.id ?? ''}`;

const isFor = (home: HomeState, userId: string, { scope, targetZoneId }: DemoAlert) =>
  home.shown.isDemoRoute &&
  scope === scopeOf(home, userId) &&
  targetZoneId === demoTarget(home) &&
  !home.ride;

/** The suitable vehicle that arrives first. */
export function nextDemoUnit(home: HomeState, alert: DemoAlert): HomeUnit | undefined {
  const minutesOf = ({ demoMinutes }: HomeUnit) => demoMinutes ?? Infinity;
  return home.units
    .filter(
      (unit) =>
        isDemoUnit(unit) &&
        unit.targetZoneId === alert.targetZoneId &&
        Number.isFinite(minutesOf(unit)) &&
        eligibleNow(home, unit) &&
        fitsWishes(unit, alert),
    )
    .sort((a, b) => minutesOf(a) - minutesOf(b))[0];
}

/** Announces when a suitable vehicle of the trial run is coming. It doesn't reserve a seat. */
export function createDemoAlert() {
  const store = createStore<State>(() => NOTHING);
  const clear = (message = '') => store.setState({ ...NOTHING, message });
  return {
    store,
    clear,
    start(home: HomeState, userId: string, { minutes, ...wishes }: AlertWishes) {
      const targetZoneId = demoTarget(home);
      if (!targetZoneId) return;
      const expiresAt = serviceNow() + minutes * 60_000;
      const alert = { ...wishes, scope: scopeOf(home, userId), targetZoneId, expiresAt };
      store.setState({ ...NOTHING, alert });
    },
    /** Must be called with each new state of the home. */
    look(home: HomeState, userId: string) {
      const { alert, foundId } = store.getState();
      if (!alert) return;
      if (!isFor(home, userId, alert)) {
        clear();
        return;
      }
      if (alert.expiresAt <= home.now) {
        clear('Terminó el aviso del próximo KELTO. Puedes activarlo nuevamente.');
        return;
      }
      const canTell = home.isActive && home.isLocated && home.isRideKnown && !home.choices.quick;
      if (!canTell || appState.current() !== 'active') return;
      const found = nextDemoUnit(home, alert);
      if ((found?.id ?? '') === foundId) return;
      store.setState({
        foundId: found?.id ?? '',
        message: found
          ? `${found.code || 'KELTO'} disponible en tu sentido. ${freeSeats(found)} puestos libres.`
          : '',
      });
      if (found) haptics.vibrate(KNOCK);
    },
  };
}
