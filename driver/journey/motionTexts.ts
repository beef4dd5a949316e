import { plural } from '@/domain/plural';
import type { MotionStats } from '@/domain/units';

/** Texts for the driver's screens about how far a unit has driven. */

type Motion = Partial<MotionStats> | null | undefined;

export const km = (meters: unknown) => `${(Math.max(0, Number(meters) || 0) / 1000).toFixed(1)} km`;

const isMeasured = (stats: Motion): stats is Partial<MotionStats> =>
  stats?.version === 1 && Boolean(stats.trustedSamples);

export function motionSummary(stats: Motion): string {
  if (!isMeasured(stats)) return 'Midiendo recorrido GPS';
  const laps = stats.completedLaps ?? 0;
  return `${laps} vuelta${plural(laps)} · ${km(stats.totalMeters)}`;
}

export function motionBreakdown(stats: Motion): string {
  if (!isMeasured(stats)) return '';
  const { otherOffRouteMeters = 0, unclassifiedMeters = 0 } = stats;
  return [
    `Trayecto ${km(stats.routeMeters)}`,
    `Desvío verif. ${km(stats.authorizedDetourMeters)}`,
    otherOffRouteMeters > 0 && `Fuera ${km(otherOffRouteMeters)}`,
    unclassifiedMeters > 0 && `Sin clasif. ${km(unclassifiedMeters)}`,
  ]
    .filter(Boolean)
    .join(' · ');
}
