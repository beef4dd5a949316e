import type { ImageSourcePropType } from 'react-native';

export interface ReputationLevel {
  key: string;
  label: string;
  /** The commission that its drivers pay, in percent. */
  percent: number;
  minTrips: number;
  minScore: number;
  badge: ImageSourcePropType;
}

const level = (
  key: string,
  label: string,
  [percent, minTrips, minScore]: [number, number, number],
  badge: ImageSourcePropType,
): ReputationLevel => ({ key, label, percent, minTrips, minScore, badge });

const START = level(
  'INICIO',
  'Kelto Inicio',
  [20, 0, 0],
  require('@/assets/reputation/kelto-inicio.png'),
);

/** From the first level to the highest. */
export const KELTO_REPUTATION_LEVELS: readonly ReputationLevel[] = [
  START,
  level('AVANCE', 'Kelto Avance', [18, 500, 4.2], require('@/assets/reputation/kelto-avance.png')),
  level(
    'CONFIANZA',
    'Kelto Confianza',
    [16, 1500, 4.4],
    require('@/assets/reputation/kelto-confianza.png'),
  ),
  level(
    'EXPERTO',
    'Kelto Experto',
    [14, 3000, 4.6],
    require('@/assets/reputation/kelto-experto.png'),
  ),
  level(
    'REFERENTE',
    'Kelto Referente',
    [12, 6000, 4.7],
    require('@/assets/reputation/kelto-referente.png'),
  ),
  level(
    'EMBAJADOR',
    'Kelto Embajador',
    [10, 10_000, 4.8],
    require('@/assets/reputation/kelto-embajador.png'),
  ),
];

export interface LevelHint {
  key?: string | null;
  label?: string | null;
  percent?: number | string | null;
}

/** Finds a level by its key, or else by its name, or else by its commission. */
export function getKeltoReputationLevel({ key, label, percent }: LevelHint): ReputationLevel {
  const find = (isIt: (level: ReputationLevel) => boolean) => KELTO_REPUTATION_LEVELS.find(isIt);
  const named =
    find((level) => level.key === normalizeLabel(key)) ??
    find((level) => normalizeLabel(level.label) === normalizeLabel(label));
  if (named) return named;

  const commission = percent == null ? NaN : Number(percent);
  const byCommission = KELTO_REPUTATION_LEVELS.filter((level) => commission <= level.percent);
  // Any commission above the second level's means the first level, even one above 20 %.
  return Number.isFinite(commission) ? (byCommission.at(-1) ?? START) : START;
}

export const keltoLevelName = (
  percent: LevelHint['percent'],
  key?: LevelHint['key'],
  label?: LevelHint['label'],
) => getKeltoReputationLevel({ key, label, percent }).label;

/** Makes "expérto " and "EXPERTO" the same. */
const normalizeLabel = (value: unknown) =>
  String(value || '')
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .trim()
    .toUpperCase();
