import { createListeners } from '@/device/listeners';

/**
 * The service's present time. A phone's clock may be minutes off, and then offers would look expired
 * and vehicles old: whatever judges a time that the service sent, or sends one, takes the time from here.
 */
export function serviceNow(): number {
  heedPutBack();
  return Date.now() + ahead();
}

/** How far the service's clock is ahead of this one: somewhere between the two, in milliseconds. */
let least = -Infinity;
let most = Infinity;

/** The phone's clock counts as right as long as the bounds allow it. */
const ahead = () => Math.min(Math.max(0, least), most);

/** A smaller correction changes nothing that is on the screen. */
const MOVED_MS = 2000;
const moved = createListeners<void>();

/** Calls back when the service's time turns out to be clearly different from what `serviceNow` said. */
export const onServiceTimeMoved = moved.subscribe;

/**
 * Learns from an answer's `Date` header, which names whole seconds. When the request went out and when
 * the answer came are its bounds, so that a slow answer teaches little and spoils nothing.
 */
export function learnServiceTime(date: string | null, sentAt: number): void {
  heedPutBack();
  const second = Date.parse(date ?? '');
  const from = second - Date.now();
  const to = second + 1000 - sentAt;
  // The header can't be read, or this clock was set back while the answer was on its way.
  if (!(from <= to)) return;
  const believed = ahead();
  const agrees = from <= most && to >= least;
  // One of the clocks has been set: what was learnt before no longer holds.
  least = agrees ? Math.max(least, from) : from;
  most = agrees ? Math.min(most, to) : to;
  if (Math.abs(ahead() - believed) >= MOVED_MS) moved.emit();
}

const PUT_BACK_MS = 5000;
const putBack = createListeners<void>();

/** Calls back after this clock was put back: what it dated may lie in the future now. */
export const onClockPutBack = putBack.subscribe;

/**
 * How far this clock is ahead of the steady one, which nobody can set but which stands still while the phone
 * sleeps. So the lead may grow by itself; only when it shrinks was this clock put back.
 */
let lead = -Infinity;

function heedPutBack(): void {
  const now = Date.now() - performance.now();
  const lost = lead - now;
  lead = now;
  if (lost < PUT_BACK_MS) return;
  least += lost;
  most += lost;
  // Told a moment later, since a component may be asking for the time while it is drawn.
  setTimeout(putBack.emit);
}
