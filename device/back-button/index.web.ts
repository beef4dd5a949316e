import { topWindow } from './topWindow';
import type { BackButton } from './types';

const AGAIN_MS = 1000;

const handlers: (() => void)[] = [];
/** The path of the screen that the router shows. */
let shownPath = '';
/** Set while the browser is on its way back to that path. */
let returning: ReturnType<typeof setInterval> | undefined;

/**
 * Set while the app itself goes back. The router does so after it has shown the other screen. The
 * address alone doesn't tell this from a press, because a screen may have several in a row, such as
 * one for each place that was chosen on the map.
 */
let isAppGoing = false;
const go = window.history.go.bind(window.history);
window.history.go = (steps) => {
  isAppGoing = true;
  go(steps);
};

/**
 * A page only hears of a press once the browser has already gone to another address. If the screen
 * has a handler, return first, and don't let the router hear of it.
 */
function hear(event: PopStateEvent): void {
  const isOwn = isAppGoing;
  isAppGoing = false;
  const handler = handlers.at(-1);
  const isThere = window.location.pathname.replace(/\/$/, '') === shownPath;
  const hasReturned = isThere && returning !== undefined;
  if (isThere) stopReturning();
  if (!handler || isOwn) return;

  event.stopImmediatePropagation();
  if (hasReturned) {
    const take = topWindow() ?? handler;
    take();
    return;
  }
  window.history.forward();
  // The browser ignores this while it asks whether to leave the page, after another press.
  returning ??= setInterval(() => window.history.forward(), AGAIN_MS);
}
// In the capture phase, this comes before the router's own listener.
window.addEventListener('popstate', hear, true);

function stopReturning(): void {
  clearInterval(returning);
  returning = undefined;
}

/** The layout reports here which screen the router shows. */
export function setShownPath(path: string): void {
  shownPath = path;
  stopReturning();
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
