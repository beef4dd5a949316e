import { createStore } from 'zustand/vanilla';

import { follow, type Followed } from '@/core/tools/follow';
import { reachability } from '@/device/reachability';

/** What a user reads of a call that never reached the service, or whose answer never came. */
export const LINE_TEXTS = {
  none: 'No pudimos conectar con Kelto. Revisa tu conexión a internet.',
  slow: 'La conexión tardó demasiado. Comprueba tu red e inténtalo otra vez.',
};

/** A message about the line stands at least this long, so that it can be read when the line is back at once. */
const READ_MS = 5000;

const line = createStore(() => ({ isGood: true }));

/** Each call reports here whether the line works: any answer, even a refusal, shows that it does. */
export function reportLine(isGood: boolean) {
  if (line.getState().isGood !== isGood) line.setState({ isGood });
}

const isAboutLine = (text: string) =>
  text.startsWith('Necesitas conexión') ||
  Object.values(LINE_TEXTS).some((each) => text.includes(each));

/**
 * Takes a message about a failed line away by itself: `clear` runs once the line is back and the text has
 * stood long enough to be read. Returns the way to stop waiting for that.
 */
export function clearWithLine(text: string, clear: () => void): (() => void) | undefined {
  if (!isAboutLine(text)) return undefined;
  const shownAt = performance.now();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let wasReachable: boolean | null = true;
  function look({ isGood }: { isGood: boolean }) {
    clearTimeout(timer);
    if (isGood) timer = setTimeout(clear, Math.max(0, shownAt + READ_MS - performance.now()));
  }
  look(line.getState());
  const stops = [
    line.subscribe(look),
    // A page that sends no calls learns from the phone that the line is back.
    reachability.subscribe((isReachable) => {
      if (isReachable && wasReachable === false) reportLine(true);
      wasReachable = isReachable;
    }),
  ];
  return () => {
    clearTimeout(timer);
    stops.forEach((stop) => stop());
  };
}

/** Does the same for a message that a store holds. */
export const followLineMessages = <State>(
  store: Followed<State>,
  messageOf: (state: State) => string,
  clear: () => void,
) => follow(store, messageOf, (text) => clearWithLine(text, clear));
