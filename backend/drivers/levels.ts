import type { DriverReputation } from '@/domain/drivers';

/** A driver's level. It determines Kelto's share of each fare, and how much the driver may owe. */
export type Level = DriverReputation['tiers'][number];

type Row = [key: string, label: string, ...numbers: number[]];

// percent, trips, score, ratings, reliability, days, debt limit
const ROWS: Row[] = [
  ['INICIO', 'Kelto Inicio', 20, 0, 0, 0, 0, 0, 30],
  ['AVANCE', 'Kelto Avance', 18, 500, 4.2, 50, 85, 30, 40],
  ['CONFIANZA', 'Kelto Confianza', 16, 1500, 4.4, 150, 88, 90, 50],
  ['EXPERTO', 'Kelto Experto', 14, 3000, 4.6, 300, 90, 180, 60],
  ['REFERENTE', 'Kelto Referente', 12, 6000, 4.7, 600, 92, 365, 80],
  ['EMBAJADOR', 'Kelto Embajador', 10, 10_000, 4.8, 1000, 95, 730, 100],
];

const levelOf = ([key, label, ...numbers]: Row): Level => {
  const [percent = 0, minTrips = 0, minScore = 0, minRatings = 0] = numbers;
  const [minReliability = 0, minDays = 0, debtLimitUsd = 0] = numbers.slice(4);
  return {
    key,
    label,
    percent,
    minTrips,
    minScore,
    minRatings,
    minReliability,
    minDays,
    debtLimitUsd,
  };
};

/** From the first to the highest. */
export const LEVELS: readonly Level[] = ROWS.map(levelOf);
