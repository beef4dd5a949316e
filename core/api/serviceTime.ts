import { createListeners } from '@/device/listeners';

/**
 * The service's current time. A phone's clock may be minutes off, which would make offers look
 * expired and vehicles outdated. So use this function to judge a time that the service sent, and
 * for times that are sent to it.
 */
export function serviceNow(): number {
  heedPutBack();
  return Date.now() + ahead();
}

/** How far the service's clock is ahead of this device's: at least and at most, in ms. */
let least = -Infinity;
let most = Infinity;

/** The device's clock counts as correct as long as these limits allow it. */
const ahead = () => Math.min(Math.max(0, least), most);

/** A smaller correction doesn't change anything on the screen. */
const MOVED_MS = 2000;
const moved = createListeners<void>();

/** Calls the listener when `serviceNow` turns out to have been clearly wrong. */
export const onServiceTimeMoved = moved.subscribe;

/**
 * Learns the service's time from a response's `Date` header, which has only whole seconds. The
 * service wrote it between the sending of the request and the arrival of the response. So a slow
 * response is less precise, but does no harm.
 */
export function learnServiceTime(date: string | null, sentAt: number): void {
  heedPutBack();
  const second = Date.parse(date ?? '');
  const from = second - Date.now();
  const to = second + 1000 - sentAt;
  // The header can't be read, or this clock was set back while the request was running.
  if (!(from <= to)) return;
  const believed = ahead();
  const agrees = from <= most && to >= least;
  // If they don't agree, one of the clocks has been set, and the earlier limits no longer hold.
  least = agrees ? Math.max(least, from) : from;
  most = agrees ? Math.min(most, to) : to;
  if (Math.abs(ahead() - believed) >= MOVED_MS) moved.emit();
}

const PUT_BACK_MS = 5000;
const putBack = createListeners<void>();

/**
 * Calls the listener after this device's clock was set back. Times that it recorded earlier may now
 * be in the future.
 */
export const onClockPutBack = putBack.subscribe;

/**
 * How far this device's clock is ahead of `performance.now()`, which nobody can set but which stops
 * while the phone sleeps. The difference may grow by itself. It shrinks only if the clock is set
 * back.
 */
let lead = -Infinity;

function heedPutBack(): void {
  const now = Date.now() - performance.now();
  const lost = lead - now;
  lead = now;
  if (lost < PUT_BACK_MS) return;
  least += lost;
  most += lost;
  // Call the listeners later, since a component may be asking for the time while it renders.
  setTimeout(putBack.emit);
}
