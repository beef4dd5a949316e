/**
 * The service's present time. A phone's clock may be minutes off, and then offers would look expired
 * and vehicles old: whatever judges a time that the service sent, or sends one, takes the time from here.
 */
export const serviceNow = (): number => Date.now() + ahead();

/** How far the service's clock is ahead of this one: somewhere between the two, in milliseconds. */
let least = -Infinity;
let most = Infinity;

/** A clock that may be right counts as right. */
const ahead = () => Math.min(Math.max(0, least), most);

/**
 * Learns from an answer's `Date` header, which names whole seconds. When the request went out and when
 * the answer came are its bounds, so that a slow answer teaches little and spoils nothing.
 */
export function learnServiceTime(date: string | null, sentAt: number): void {
  const second = Date.parse(date ?? '');
  const from = second - Date.now();
  const to = second + 1000 - sentAt;
  // Unreadable, or this clock was set back while the answer was on its way.
  if (!(from <= to)) return;
  const agrees = from <= most && to >= least;
  // One of the clocks has been set: what was learnt before no longer holds.
  least = agrees ? Math.max(least, from) : from;
  most = agrees ? Math.min(most, to) : to;
}
