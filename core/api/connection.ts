import { createStore } from 'zustand/vanilla';

import { follow, type Followed } from '@/core/tools/follow';
import { appState } from '@/device/app-state';
import { reachability } from '@/device/reachability';

/** The messages for calls that never reached the service, or whose answer never came. */
export const CONNECTION_TEXTS = {
  none: 'No pudimos conectar con Kelto. Revisa tu conexión a internet.',
  slow: 'La conexión tardó demasiado. Comprueba tu red e inténtalo otra vez.',
};

/**
 * A message about the connection stays at least this long, so that it can be read even if the
 * connection returns at once.
 */
const READ_MS = 5000;

const connection = createStore(() => ({ isGood: true }));

/** Each call reports here whether it reached the service. A refusal also shows that it did. */
export function reportConnection(isGood: boolean) {
  if (connection.getState().isGood !== isGood) connection.setState({ isGood });
}

const isAboutConnection = (text: string) =>
  text.startsWith('Necesitas conexión') ||
  Object.values(CONNECTION_TEXTS).some((each) => text.includes(each));

/**
 * Removes a message about a failed connection: `clear` runs once the connection is back and the
 * message has been shown long enough to be read. Does nothing for other messages. Returns a
 * function that cancels this.
 */
export function clearOnReconnect(text: string, clear: () => void): (() => void) | undefined {
  if (!isAboutConnection(text)) return undefined;
  let shownAt = performance.now();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let wasReachable: boolean | null = true;
  function look() {
    clearTimeout(timer);
    if (!connection.getState().isGood || appState.current() === 'background') return;
    timer = setTimeout(clear, Math.max(0, shownAt + READ_MS - performance.now()));
  }
  look();
  const stops = [
    connection.subscribe(look),
    // Nobody reads the message while the app is in the background.
    appState.subscribe(() => {
      shownAt = performance.now();
      look();
    }),
    // A page that sends no calls learns from the phone that the connection is back.
    reachability.subscribe((isReachable) => {
      if (isReachable && wasReachable === false) reportConnection(true);
      wasReachable = isReachable;
    }),
  ];
  return () => {
    clearTimeout(timer);
    stops.forEach((stop) => stop());
  };
}

/** Does the same as `clearOnReconnect` for a message in a store. */
export const followConnectionMessages = <State>(
  store: Followed<State>,
  messageOf: (state: State) => string,
  clear: () => void,
) => follow(store, messageOf, (text) => clearOnReconnect(text, clear));
