import { createStore } from 'zustand/vanilla';

import { appState } from '@/device/app-state';
import { haptics } from '@/device/haptics';

import type { HomeState } from '../state/homeState';
import {
  isWatchValid,
  newWatch,
  nextWatchThreshold,
  type VehicleWatch,
  watched,
  watchNotice,
} from './watchRules';

interface State {
  watch: VehicleWatch | null;
  message: string;
}

const NOTHING: State = { watch: null, message: '' };
const KNOCK = [0, 140];

/** Announces when one chosen vehicle comes near. It doesn't reserve a seat. */
export function createArrivalWatch() {
  const store = createStore<State>(() => NOTHING);
  return {
    store,
    clear: () => store.setState(NOTHING),
    start(home: HomeState, userId: string) {
      const watch = home.selectedUnit && newWatch(home, home.selectedUnit, userId);
      if (!watch) return;
      const message = home.canRequest
        ? 'Avisos de llegada activados · 5, 3 y 1 min.'
        : 'Te avisaremos cuando circule en tu sentido y tenga puestos. No se reserva ningún puesto.';
      store.setState({ watch, message });
    },
    /** Must be called with each new state of the home. */
    look(home: HomeState, userId: string) {
      const { watch } = store.getState();
      if (!watch) return;
      if (!isWatchValid(home, watch, userId)) {
        store.setState(NOTHING);
        return;
      }
      const canTell = home.isActive && home.isLocated && home.isRideKnown && !home.choices.quick;
      if (!canTell || appState.current() !== 'active') return;
      const { unit, minutes } = watched(home, watch);
      const threshold = nextWatchThreshold(minutes, watch.lastThreshold);
      if (!unit || threshold === undefined) return;
      store.setState({
        watch: { ...watch, lastThreshold: threshold },
        message: watchNotice(unit, minutes),
      });
      haptics.vibrate(KNOCK);
    },
  };
}
