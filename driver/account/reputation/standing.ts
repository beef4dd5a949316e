import { objectRows } from '@/core/tools/rows';
import type { DriverReputation } from '@/domain/drivers';
import { venezuelanNumber } from '@/domain/venezuelanNumber';
import { getKeltoReputationLevel } from '@/driver/kit/reputationLevels';

/** What the service answers; a figure that it doesn't send is shown as missing. */
export type KnownReputation = Partial<DriverReputation>;
export type ReputationTier = Partial<DriverReputation['tiers'][number]>;
export type NextTier = Partial<NonNullable<DriverReputation['nextTier']>>;

export const validNumber = (value: unknown): value is number =>
  typeof value === 'number' && Number.isFinite(value);

const MISSING = '—';
const NO_DATA = 'Sin datos';

/** "1.234,5" */
export const numberText = (value: unknown) =>
  validNumber(value) ? venezuelanNumber(value, 3).replace(/,?0+$/, '') : MISSING;

export const formatPercent = (value: unknown) => (validNumber(value) ? `${value}%` : MISSING);
export const money = (value: unknown) => (validNumber(value) ? `$${numberText(value)}` : MISSING);
export const scoreText = (value: unknown) => (validNumber(value) ? value.toFixed(1) : MISSING);
/** The value as the service sent it. */
export const plainText = (value: unknown) => String(value ?? MISSING);

const countOf = (value: unknown) => Math.max(0, Number(value) || 0);

/** Where the driver stands, read from the service's answer. */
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
    /** From 1, the highest commission; 0 when the level isn't among them. */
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

/** From the highest commission down. */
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

/** What the next level asks for. A figure that the service doesn't send is never met. */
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

/** How much of the trips is done, from 0 to 1. */
export function tripShare({ minTrips, tripsRemaining }: NextTier): number {
  if (!validNumber(minTrips) || minTrips <= 0 || !validNumber(tripsRemaining)) return 0;
  return Math.min(1, Math.max(0, (minTrips - tripsRemaining) / minTrips));
}

/** Whether there is a missed pickup to speak of. */
export const hasPickupReports = ({ pickupReports, pickupConfirmed }: KnownReputation) =>
  [pickupReports, pickupConfirmed].some((count) => validNumber(count) && count > 0);
