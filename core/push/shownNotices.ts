import { fingerAccount } from '@/core/session/biometrics';
import { hasTokens, storedUser } from '@/core/session/storedSession';
import { appState } from '@/device/app-state';
import { notifications } from '@/device/notifications';
import { driverMessageTag } from '@/domain/messages';

const CLEAR_MS = 15 * 60_000;
const MOST_KEPT = 10;

/**
 * Removes the app's notifications while it is in front, where its screens show the same. A phone
 * shows only a limited number, and a driver may have the app in front for a whole workday: the next
 * request would then be silent. The newest messages that drivers can't read anywhere else stay.
 * Returns a function that stops this.
 */
export function clearShownNotices(): () => void {
  const clear = () => {
    if (appState.current() === 'active') clearNow().catch(() => undefined);
  };
  clear();
  const timer = setInterval(clear, CLEAR_MS);
  const stop = appState.subscribe(clear);
  return () => {
    clearInterval(timer);
    stop();
  };
}

async function clearNow(): Promise<void> {
  const accountId = await accountOnPhone().catch(() => null);
  const shown = accountId ? await notifications.shownIds().catch(() => []) : [];
  const kept = shown
    .filter((id) => accountId && id.includes(driverMessageTag(accountId)))
    .slice(0, MOST_KEPT);
  if (kept.length === 0) await notifications.clearShown();
  else await notifications.removeShown(shown.filter((id) => !kept.includes(id)));
}

/** The account that is signed in, or that has only locked the app. */
async function accountOnPhone(): Promise<string | null> {
  const user = await storedUser();
  if (user) return user.id;
  return (await hasTokens()) ? fingerAccount() : null;
}
