import { topWindow } from './topWindow';
import type { BackButton } from './types';

const AGAIN_MS = 1000;

const handlers: (() => void)[] = [];
const handlerNow = () => topWindow() ?? handlers.at(-1);

const { history } = window;
const push = history.pushState.bind(history);
const replace = history.replaceState.bind(history);
const go = history.go.bind(history);

/**
 * Each entry that the app adds to the tab's history gets the next number. The addresses don't tell
 * how far a press has led, since a screen may have several in a row, and many phones have browsers
 * that don't show a page the list of entries.
 */
const entryNow = (): number => history.state?.entry ?? 0;
/** The entry of the screen that the app shows. */
let shown = entryNow();
/** Set while the browser is on its way back to that entry. */
let returning: ReturnType<typeof setInterval> | undefined;
/** Whether it left that entry with the back button, not with the forward one. */
let wentBack = true;

// The router uses these three.
history.pushState = (state, ...address) => {
  stopReturning();
  shown = entryNow() + 1;
  push({ ...state, entry: shown }, ...address);
};
history.replaceState = (state, ...address) => {
  replace({ ...state, entry: entryNow() }, ...address);
};
history.go = (steps = 0) => {
  stopReturning();
  shown += steps;
  go(steps);
};

/**
 * A page only hears of a press once the browser has already gone to another address. If a dialog is
 * open or the screen has a handler, return first, and don't let the router hear of it.
 */
function hear(event: PopStateEvent): void {
  if (returning === undefined) {
    const isPress = entryNow() !== shown;
    if (!isPress || !handlerNow()) {
      shown = entryNow();
      return;
    }
    wentBack = entryNow() < shown;
    // The browser ignores this while it asks whether to leave the page, after another press.
    returning = setInterval(goToShown, AGAIN_MS);
  }
  event.stopImmediatePropagation();
  if (entryNow() !== shown) {
    goToShown();
    return;
  }
  stopReturning();
  if (wentBack) handlerNow()?.();
}
// In the capture phase, this comes before the router's own listener.
window.addEventListener('popstate', hear, true);

function goToShown(): void {
  const way = shown - entryNow();
  // Zero would load the page again.
  if (way !== 0) go(way);
}

function stopReturning(): void {
  clearInterval(returning);
  returning = undefined;
}

export const backButton: BackButton = {
  onPress(handler) {
    const entry = () => handler();
    handlers.push(entry);
    return () => void handlers.splice(handlers.indexOf(entry), 1);
  },
  /** A page can't close itself. */
  exitApp: () => undefined,
};
