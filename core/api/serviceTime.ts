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

/** A clock that may be right counts as right. */
const ahead = () => Math.min(Math.max(0, least), most);

/** By less than that nothing that was judged looks different. */
const MOVED_MS = 2000;
const moved = createListeners<void>();

/** Calls back when the service's present turns out to be another one than was believed. */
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
  // Unreadable, or this clock was set back while the answer was on its way.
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

/** This clock's lead over one that nobody can set. That one rests while the phone sleeps, so that only a loss tells. */
let lead = -Infinity;

function heedPutBack(): void {
  const now = Date.now() - performance.now();
  const lost = lead - now;
  lead = now;
  if (lost < PUT_BACK_MS) return;
  least += lost;
  most += lost;
  // Whoever asks for the time may be drawing.
  setTimeout(putBack.emit);
}
