/*
 * Draws the detailed week from a finished rhythm: the total in the heading, a tall chart, and the
 * best day, average and active days below. It only formats figures, so they match those of the
 * other tabs.
 */
import { Card } from '@/core/ui/Card';
import { Figures } from '@/driver/home/kit/Figures';
import { SectionHead } from '@/driver/home/kit/SectionHead';
import { durationText } from '@/driver/kit/formats';
import { NothingYet } from '@/driver/kit/NothingYet';

import { Bars } from './Bars';
import type { Rhythm } from './workRhythm';

export function WeekChart({ rhythm }: { rhythm: Rhythm }) {
  // `best` is undefined only for an empty list. In a week without work it is the first day, shown
  // with its zero minutes.
  const { days, totalMinutes, best, averageMinutes, activeDays } = rhythm;
  // Unlike in the summary, days without work get a sliver of 3% here, still clearly lower than the
  // 12% for the shortest workday.
  return (
    <>
      <SectionHead
        eyebrow="RITMO DE TRABAJO"
        title="Últimos 7 días"
        side={durationText(totalMinutes)}
      />
      <Card>
        {days.length > 0 ? (
          <Bars days={days} height={190} worked={0.12} idle={0.03} />
        ) : (
          <NothingYet icon="bar-chart-outline" text="Aún no hay ritmo semanal." />
        )}
      </Card>
      <Card>
        <Figures
          figures={[
            {
              eyebrow: 'MEJOR DÍA',
              value: best?.label ?? '—',
              label: best ? durationText(best.minutes) : 'Sin datos',
            },
            { eyebrow: 'PROMEDIO', value: durationText(averageMinutes), label: 'Por día activo' },
            { eyebrow: 'ACTIVOS', value: `${activeDays}/7`, label: 'Días esta semana' },
          ]}
        />
      </Card>
    </>
  );
}
