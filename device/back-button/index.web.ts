import { topWindow } from './topWindow';
import type { BackButton } from './types';

const AGAIN_MS = 1000;

const handlers: (() => void)[] = [];
/** The path of the screen that the router shows. */
let shownPath = '';
/** Set while the browser is on its way back to that screen. */
let returning: ReturnType<typeof setInterval> | undefined;
/** Whether it left that screen with the back button, not with the forward one. */
let wentBack = true;

/** The tab's history. Older browsers don't show it to the page. */
const entries = 'navigation' in window ? window.navigation : undefined;
/** The entry that the browser has left last. Unknown in older browsers. */
let left: NavigationHistoryEntry | undefined;
entries?.addEventListener('currententrychange', ({ from }) => {
  if (returning === undefined) left = from;
});

/**
 * A page only hears of a press once the browser has already gone to another address. If a dialog is
 * open or the screen has a handler, return first, and don't let the router hear of it.
 */
function hear(event: PopStateEvent): void {
  if (returning === undefined) {
    if (!isPress() || !handlerNow()) return;
    wentBack = wayToShown() > 0;
    // The browser ignores this while it asks whether to leave the page, after another press.
    returning = setInterval(goToShown, AGAIN_MS);
  }
  event.stopImmediatePropagation();
  if (wayToShown() !== 0) {
    goToShown();
    return;
  }
  stopReturning();
  if (wentBack) handlerNow()?.();
}
// In the capture phase, this comes before the router's own listener.
window.addEventListener('popstate', hear, true);

const handlerNow = () => topWindow() ?? handlers.at(-1);

const isShown = (url: string | null) =>
  url !== null && new URL(url).pathname.replace(/\/$/, '') === shownPath;

/** If the app itself has gone back, the router already shows the screen of the new address. */
const isPress = () => (left ? isShown(left.url) : !isShown(window.location.href));

/** How many entries the shown screen is ahead. */
function wayToShown(): number {
  const current = entries?.currentEntry;
  if (left && current) return left.index - current.index;
  return isShown(window.location.href) ? 0 : 1;
}

function goToShown(): void {
  const way = wayToShown();
  // Zero would load the page again.
  if (way !== 0) window.history.go(way);
}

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
