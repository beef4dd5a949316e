import { read } from '@/core/api/read';
import { serviceNow } from '@/core/api/serviceTime';
import { fingerAccount } from '@/core/session/biometrics';
import { hasTokens, storedUser } from '@/core/session/storedSession';
import { identifiedRows } from '@/core/tools/rows';
import { appState } from '@/device/app-state';
import { notifications } from '@/device/notifications';
import type { ShownNotification } from '@/device/notifications/types';
import { driverMessageTag, promiseTag, reservationTag } from '@/domain/messages';
import type { DriverReservation, PassengerReservation } from '@/domain/reservations';
import { instantOf } from '@/domain/venezuelaTime';

const CLEAR_MS = 15 * 60_000;
const MOST_KEPT = 10;
const HOUR_MS = 60 * 60_000;

/**
 * Removes the app's notifications while it is in front, where its screens show the same. A phone
 * shows only a limited number, and a driver may have the app in front for a whole workday: the next
 * request would then be silent. The newest messages stay that drivers can't read anywhere else, and
 * those that ask a passenger to do something about a reservation. Returns a function that stops
 * this.
 */
export function clearShownNotices(): () => void {
  clearNoticesNow();
  const timer = setInterval(clearNoticesNow, CLEAR_MS);
  const stop = appState.subscribe(clearNoticesNow);
  return () => {
    clearInterval(timer);
    stop();
  };
}

/** Call this after an action that may have made a notification outdated. */
export function clearNoticesNow(): void {
  if (appState.current() === 'active') clearNow().catch(() => undefined);
}

async function clearNow(): Promise<void> {
  const user = await storedUser();
  const accountId = user?.id ?? (await accountOfLockedApp().catch(() => null));
  const shown = accountId ? await notifications.shown().catch(() => []) : [];
  const tags = accountId ? [reservationTag(accountId), driverMessageTag(accountId)] : [];
  const kept = taggedWith(tags, shown).slice(0, MOST_KEPT);
  if (kept.length === 0) await notifications.clearShown();
  else await remove(shown.filter((each) => !kept.includes(each)));
  // A locked app can't ask the service.
  if (user) await Promise.all([removeOutdated(user.id, kept), removeSettled(user.id, kept)]);
}

const taggedWith = (tags: readonly string[], shown: readonly ShownNotification[]) =>
  shown.filter((each) => tags.some((tag) => each.tag.includes(tag)));

const remove = (gone: ShownNotification[]) => notifications.removeShown(gone.map(({ id }) => id));

/** The account that has only locked the app. */
const accountOfLockedApp = async () => ((await hasTokens()) ? fingerAccount() : null);

/**
 * Removes the messages about reservations for which the passenger has nothing to do any more.
 * Without a connection, they stay.
 */
async function removeOutdated(accountId: string, kept: ShownNotification[]): Promise<void> {
  const messages = taggedWith([reservationTag(accountId)], kept);
  if (messages.length === 0) return;
  const rides = identifiedRows<PassengerReservation>(await read('/client/scheduled-rides'));
  const current = rides.filter(needsPassenger).map(({ id }) => reservationTag(accountId, id));
  const needed = taggedWith(current, messages);
  await remove(messages.filter((each) => !needed.includes(each)));
}

/**
 * Removes a driver's messages about reserved rides that have begun or expired in the meantime. Once a
 * ride has begun, the operation screen shows its passenger. The other messages stay, such as a
 * cancellation.
 */
async function removeSettled(accountId: string, kept: ShownNotification[]): Promise<void> {
  const messages = taggedWith([promiseTag(accountId)], kept);
  if (messages.length === 0) return;
  const agenda = await read<{ items: unknown } | null>('/driver/scheduled-rides');
  const settled = identifiedRows<DriverReservation>(agenda?.items)
    .filter(({ mine, status }) => mine && SETTLED.has(status))
    .map(({ id }) => promiseTag(accountId, id));
  await remove(taggedWith(settled, messages));
}

const SETTLED = new Set<DriverReservation['status']>([
  'MATCHED',
  'PICKED_UP',
  'COMPLETED',
  'EXPIRED',
]);

/**
 * Call this when a driver has answered requests, or has released a reserved ride. What the phone
 * still says about these reservations is outdated then, and `removeSettled` can't tell later: the
 * ride may be cancelled by then, or another driver may have it.
 */
export function forgetPromises(answered: readonly { reservationId?: string }[]): void {
  const ids = answered.flatMap(({ reservationId = [] }) => reservationId);
  if (ids.length > 0) removePromises(ids).catch(() => undefined);
}

async function removePromises(reservationIds: readonly string[]): Promise<void> {
  const user = await storedUser();
  if (!user) return;
  const tags = reservationIds.map((id) => promiseTag(user.id, id));
  await remove(taggedWith(tags, await notifications.shown()));
}

/**
 * Whether the passenger has to confirm or activate the ride, or has no driver shortly before it and
 * may want another ride.
 */
const needsPassenger = ({ canConfirm, canActivate, status, scheduledAt }: PassengerReservation) =>
  canConfirm ||
  canActivate ||
  (status === 'PENDING' && instantOf(scheduledAt) - serviceNow() < HOUR_MS);
