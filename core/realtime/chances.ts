import { appState } from '@/device/app-state';
import { backgroundLocation } from '@/device/background-location';
import { reachability } from '@/device/reachability';

interface Handlers {
  /** Called when a connection may succeed. `isReturn` means that there was no network until now. */
  onChance(isReturn: boolean): void;
  /**
   * Called when the phone has no network. Nothing arrives then, even if the connection still seems
   * open.
   */
  onAway(): void;
}

/**
 * Watches the app and the network, since the phone knows of a change long before a connection does.
 */
export function watchChances({ onChance, onAway }: Handlers) {
  let isAway = false;
  const stops = [
    // In a phone that sleeps, nothing else would notice that the connection has died.
    backgroundLocation.onWake(
      () => !isAway && appState.current() === 'background' && onChance(false),
    ),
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
