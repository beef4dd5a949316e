import { appState } from '@/device/app-state';
import { reachability } from '@/device/reachability';

interface Handlers {
  /** A connection may succeed now. `isReturn`: there was no network until this moment. */
  onChance(isReturn: boolean): void;
  /** The phone knows of no network: whatever the connection itself believes, nothing comes over it. */
  onAway(): void;
}

/** Watches the app and the network: the phone knows of a change long before a connection notices it. */
export function watchChances({ onChance, onAway }: Handlers) {
  let isAway = false;
  const stops = [
    appState.subscribe((activity) => activity === 'active' && !isAway && onChance(false)),
    reachability.subscribe((reachable) => {
      const wasAway = isAway;
      isAway = reachable === false;
      if (isAway) onAway();
      else onChance(wasAway);
    }),
  ];
  return {
    isAway: () => isAway,
    stop: () => stops.forEach((stop) => stop()),
  };
}
