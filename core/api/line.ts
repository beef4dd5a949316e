import { createStore } from 'zustand/vanilla';

import { follow, type Followed } from '@/core/tools/follow';
import { reachability } from '@/device/reachability';

/** What a user reads of a call that never reached the service, or whose answer never came. */
export const LINE_TEXTS = {
  none: 'No pudimos conectar con Kelto. Revisa tu conexión a internet.',
  slow: 'La conexión tardó demasiado. Comprueba tu red e inténtalo otra vez.',
};

/** Long enough to read why nothing came of a press, also when the line was gone for a moment only. */
const READ_MS = 5000;

const line = createStore(() => ({ isGood: true }));

/** Told by each call: any answer, also a refusal, has come over the line. */
export function reportLine(isGood: boolean) {
  if (line.getState().isGood !== isGood) line.setState({ isGood });
}

const isAboutLine = (text: string) => Object.values(LINE_TEXTS).some((each) => text.includes(each));

/**
 * Nobody has to put away by hand that the line had failed: `clear` runs once it is back and the text has
 * been read. Returns the end of that.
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
    // For a page that asks nothing by itself.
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

/** The same for the message of a store. */
export const followLineMessages = <State>(
  store: Followed<State>,
  messageOf: (state: State) => string,
  clear: () => void,
) => follow(store, messageOf, (text) => clearWithLine(text, clear));
