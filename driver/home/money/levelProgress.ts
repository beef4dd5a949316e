/*
 * Turns the commission part of a finance report into the texts and the fraction that show a
 * driver's level. The percentage falls as the driver advances, so progress is measured downwards
 * from FIRST_PERCENT. A next tier, if the report has one, decides the goal and the sentence about
 * what comes next; without one, both depend on whether the minimum is reached.
 */
import { keltoLevelName } from '@/driver/kit/reputationLevels';

import type { Commission, FinanceReport } from './finance';

/** The commission that every driver starts with. */
const FIRST_PERCENT = 20;

export interface LevelProgress {
  name: string;
  percent: number;
  /** From 0 to 1. */
  progress: number;
  goal: string;
  /** How the driver gets to the next level, in one sentence. */
  next: string;
  isTop: boolean;
  record: string;
}

/**
 * With 16 percent and a minimum of 10, progress is (20 - 16) / (20 - 10) = 0.4. The divisor is at
 * least 1, so a minimum of 20 can't cause a division by zero, and a percentage above 20 gives 0,
 * not a negative value.
 */
export function levelProgress(finance: FinanceReport): LevelProgress {
  const commission = finance.commission ?? {};
  const { levelKey, label, nextTier, score, completedTrips = 0 } = commission;
  const percent = Number(commission.percent ?? FIRST_PERCENT);
  const minimum = Number(commission.minimumPercent ?? 10);
  // Without a next tier, this separates a driver at the top from one whose next level isn't known
  // yet.
  const isLowest = percent <= minimum;
  const nextName = nextTier ? nameOfNext(nextTier) : '';
  // A score of 0 gets the dash too, like a missing one.
  const reputation = score ? score.toFixed(2) : '—';
  return {
    name: label || keltoLevelName(percent, levelKey, label),
    percent,
    progress: Math.min(
      1,
      Math.max(0, (FIRST_PERCENT - percent) / Math.max(1, FIRST_PERCENT - minimum)),
    ),
    record: `${completedTrips} viajes · reputación ${reputation}`,
    goal: nextTier ? nextName : isLowest ? 'Nivel máximo' : 'Por actualizar',
    isTop: !nextTier && isLowest,
    next: nextTier
      ? `Siguiente: ${nextName} · ${nextTier.minTrips ?? 0} viajes · reputación ${(nextTier.minScore ?? 0).toFixed(2)}+`
      : isLowest
        ? 'Kelto Embajador · comisión mínima alcanzada'
        : 'Completa viajes y mejora tu reputación para avanzar.',
  };
}

const nameOfNext = ({ key, label, commissionPercent }: NonNullable<Commission['nextTier']>) =>
  label || (commissionPercent ? keltoLevelName(commissionPercent, key, label) : '');
