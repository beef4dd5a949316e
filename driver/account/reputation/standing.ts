import { objectRows } from '@/core/tools/rows';
import type { DriverReputation } from '@/domain/drivers';
import { venezuelanNumber } from '@/domain/venezuelanNumber';
import { getKeltoReputationLevel } from '@/driver/kit/reputationLevels';

/**
 * The service's answer. A figure that it doesn't send is shown as missing. Only trips and ratings
 * count as 0 then.
 */
export type KnownReputation = Partial<DriverReputation>;
export type ReputationTier = Partial<DriverReputation['tiers'][number]>;
export type NextTier = Partial<NonNullable<DriverReputation['nextTier']>>;

export const validNumber = (value: unknown): value is number =>
  typeof value === 'number' && Number.isFinite(value);

const MISSING = '—';
const NO_DATA = 'Sin datos';

/** Formats a number as "1.234,5", with at most three decimals. */
export const numberText = (value: unknown) =>
  validNumber(value) ? venezuelanNumber(value, 3).replace(/,?0+$/, '') : MISSING;

export const formatPercent = (value: unknown) => (validNumber(value) ? `${value}%` : MISSING);
export const money = (value: unknown) => (validNumber(value) ? `$${numberText(value)}` : MISSING);
export const scoreText = (value: unknown) => (validNumber(value) ? value.toFixed(1) : MISSING);
/** The value as the service sent it. */
export const plainText = (value: unknown) => String(value ?? MISSING);

const countOf = (value: unknown) => Math.max(0, Number(value) || 0);

/** The driver's level and figures, worked out from the service's answer. */
export function standingOf(reputation: KnownReputation) {
  const { ratingAverage, passengerRating, reliabilityPct, commissionPercent: percent } = reputation;
  const ratings = countOf(reputation.ratingCount);
  const score = [ratingAverage, passengerRating].find(validNumber);
  const journeys = countOf(reputation.completedJourneys) + countOf(reputation.cancelledJourneys);
  const isReliabilityKnown =
    reputation.isNew !== true && journeys > 0 && validNumber(reliabilityPct);
  const name = reputation.levelName || reputation.commissionLabel || 'Kelto Inicio';
  const tiers = tiersOf(reputation);
  const hasScore = ratings > 0 && score !== undefined;
  return {
    name,
    badge: getKeltoReputationLevel({ key: reputation.levelKey, label: name, percent }).badge,
    percent,
    tiers,
    /**
     * The number of the driver's level. Level 1 has the highest commission. 0 if the level isn't in
     * `tiers`.
     */
    position: 1 + tiers.findIndex((tier) => tier.percent === percent),
    trips: countOf(reputation.completedTrips),
    ratings,
    hasScore,
    score: hasScore ? scoreText(score) : NO_DATA,
    isReliabilityKnown,
    reliability: isReliabilityKnown ? `${reliabilityPct}%` : NO_DATA,
  };
}

export type Standing = ReturnType<typeof standingOf>;

/** Sorted from the highest commission to the lowest. */
const tiersOf = ({ tiers }: KnownReputation): ReputationTier[] =>
  objectRows<ReputationTier>(tiers).sort((a, b) => Number(b.percent) - Number(a.percent));

export function ratingsText({ hasScore, ratings }: Standing): string {
  if (!hasScore) return 'Aún sin valoraciones de pasajeros';
  return `${ratings} ${ratings === 1 ? 'valoración' : 'valoraciones'} de pasajeros`;
}

export interface Requirement {
  label: string;
  value: string;
  done: boolean;
}

/**
 * The requirements of the next level. One only counts as met if the service says that nothing is
 * missing.
 */
export function requirementsOf(
  next: NextTier,
  standing: Standing,
  memberDays: unknown,
): Requirement[] {
  const row =
    standing.tiers.find(({ key }) => !!key && key === next.key) ??
    standing.tiers.find(({ percent }) => percent === next.commissionPercent);
  const needed = (name: 'minRatings' | 'minReliability' | 'minDays') => next[name] ?? row?.[name];
  return [
    {
      label: 'Viajes liquidados',
      value: `${numberText(standing.trips)} / ${numberText(next.minTrips)}`,
      done: next.tripsRemaining === 0,
    },
    {
      label: 'Valoraciones',
      value: `${numberText(standing.ratings)} / ${numberText(needed('minRatings'))}`,
      done: next.ratingsRemaining === 0,
    },
    {
      label: 'Calificación',
      value: `${standing.score} / ${scoreText(next.minScore)}`,
      done: standing.hasScore && next.scoreRemaining === 0,
    },
    {
      label: 'Confiabilidad',
      value: `${standing.reliability} / ${formatPercent(needed('minReliability'))}`,
      done: standing.isReliabilityKnown && next.reliabilityRemaining === 0,
    },
    {
      label: 'Antigüedad',
      value: `${numberText(memberDays)} / ${numberText(needed('minDays'))} días`,
      done: next.daysRemaining === 0,
    },
  ];
}

/** The share of the required trips that the driver has done, from 0 to 1. */
export function tripShare({ minTrips, tripsRemaining }: NextTier): number {
  if (!validNumber(minTrips) || minTrips <= 0 || !validNumber(tripsRemaining)) return 0;
  return Math.min(1, Math.max(0, (minTrips - tripsRemaining) / minTrips));
}

/** Whether there are missed pickups to show, reported or confirmed. */
export const hasPickupReports = ({ pickupReports, pickupConfirmed }: KnownReputation) =>
  [pickupReports, pickupConfirmed].some((count) => validNumber(count) && count > 0);
