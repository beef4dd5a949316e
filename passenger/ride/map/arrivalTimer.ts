import type { Ms } from '@/domain/values';

interface Arrival {
  now: Ms;
  /** When the vehicle should reach the pickup, and when that was estimated. */
  deadline?: Ms;
  sampledAt?: Ms;
  /** Whether the vehicle's position is recent. */
  fresh: boolean;
  /** Whether the driver has arrived at the pickup. */
  arrived: boolean;
  /** Minutes until a simulated vehicle arrives. */
  demoMinutes?: number;
}

// An estimate that hasn't been renewed for this long no longer counts.
const [OLDEST_MS, AHEAD_MS] = [45_000, 1000];

export function arrivalTimerLabel(arrival: Arrival): string {
  const { now, deadline = NaN, sampledAt = NaN, demoMinutes = 0 } = arrival;
  if (arrival.arrived) return 'Llegó';
  if (!arrival.fresh) return 'Sin GPS reciente';
  const age = now - sampledAt;
  if (!Number.isFinite(deadline) || !(age >= -AHEAD_MS && age <= OLDEST_MS)) {
    const isKnown = demoMinutes > 0 && Number.isFinite(demoMinutes);
    return isKnown ? `≈ ${Math.ceil(demoMinutes)} min` : 'Calculando…';
  }
  const seconds = Math.ceil((deadline - now) / 1000);
  if (seconds <= 0) return 'Actualizando';
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')} min`;
}
