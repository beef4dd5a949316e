import { displayedNumber } from '@/core/tools/rows';

const FULL = 100;

/** Energía as a whole percentage, never below 0. */
export const energyAmount = (value: unknown): number =>
  Math.max(0, Math.round(displayedNumber(value) ?? 0));

/** How full each battery is. One battery holds 100%. */
export function energyBatteryLevels(value: unknown): number[] {
  const amount = energyAmount(value);
  const count = Math.max(1, Math.ceil(amount / FULL));
  return Array.from({ length: count }, (_, index) => Math.min(FULL, amount - FULL * index));
}

export function energyBatteryDescription(value: unknown): string {
  const amount = energyAmount(value);
  const full = Math.floor(amount / FULL);
  const rest = amount % FULL;
  if (amount === 0) return 'Sin Energía disponible';
  if (full === 0) return `Batería al ${rest}%`;
  const whole = `${full} ${full === 1 ? 'batería completa' : 'baterías completas'}`;
  return rest === 0 ? whole : `${whole} + otra al ${rest}%`;
}
