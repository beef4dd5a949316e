import { localClock } from '@/core/tools/localTime';
import { venezuelanNumber } from '@/domain/venezuelanNumber';
import { instantOf, SHORT_MONTHS, venezuelaClock } from '@/domain/venezuelaTime';

/**
 * How the driver's screens write money and dates. The formats differ on purpose: an account shows a
 * missing figure as missing, while a sum of work done shows it as zero.
 */

export const isNumber = (value: unknown): value is number =>
  typeof value === 'number' && Number.isFinite(value);

/** Formats dollars as "−$12.50", or as "—" if the value isn't a number. */
export function financeUsdText(value: unknown): string {
  if (!isNumber(value)) return '—';
  const amount = Math.abs(value).toFixed(2);
  return `${value < 0 && Number(amount) > 0 ? '−' : ''}$${amount}`;
}

/** "12.50", or "0.00" if there is no value. */
export const amountText = (value: unknown) => (Number(value) || 0).toFixed(2);

/** "$12.50", or "$0.00" if there is no value. */
export const usdText = (value: unknown) => `$${amountText(value)}`;

/** "1.234,50", with a third decimal if there is one, or "—" if the value isn't a number. */
export const bolivarsText = (value: unknown) =>
  isNumber(value) ? venezuelanNumber(value, 3).replace(/0$/, '') : '—';

/** "BCV Bs. 36,50", or a text that says that there is no rate. */
export const rateText = (rate: unknown, before = 'BCV Bs. ') =>
  rate ? before + bolivarsText(rate) : 'Tasa BCV no disponible';

/** "45 min", "2h 5m". */
export function durationText(minutes: unknown): string {
  const whole = Math.max(0, Math.round(Number(minutes) || 0));
  const hours = Math.floor(whole / 60);
  return hours > 0 ? `${hours}h ${whole % 60}m` : `${whole} min`;
}

const UNKNOWN_TIME = 'Sin registro';

type Stamp = string | null | undefined;

const written = (stamp: Stamp, clock: typeof venezuelaClock, write: (time: Date) => string) => {
  const instant = stamp ? instantOf(stamp) : NaN;
  return Number.isNaN(instant) ? UNKNOWN_TIME : write(clock(instant));
};

// Written as in the es-VE locale, with a non-breaking space in "p. m.".
const hour = (time: Date) => {
  const hours = time.getUTCHours();
  const minutes = String(time.getUTCMinutes()).padStart(2, '0');
  return `${hours % 12 || 12}:${minutes} ${hours < 12 ? 'a' : 'p'}.\u00a0m.`;
};
const medium = (time: Date) =>
  `${time.getUTCDate()} ${SHORT_MONTHS[time.getUTCMonth()]} ${time.getUTCFullYear()}, ${hour(time)}`;
const numeric = (time: Date) =>
  `${time.getUTCDate()}/${time.getUTCMonth() + 1}/${time.getUTCFullYear()}`;

/** "5 ene. 2026, 2:30 p. m." by the phone's clock. */
export const dateText = (stamp: Stamp) => written(stamp, localClock, medium);

/** The same in Venezuelan time, wherever the phone is, since money is booked there. */
export const financeDateText = (stamp: Stamp) => written(stamp, venezuelaClock, medium);

/** "5/1/2026" by the phone's clock. */
export const dayText = (stamp: Stamp) => written(stamp, localClock, numeric);

/** "5/1/2026, 2:30 p. m." by the phone's clock. */
export const dayAndTimeText = (stamp: Stamp) =>
  written(stamp, localClock, (time) => `${numeric(time)}, ${hour(time)}`);
