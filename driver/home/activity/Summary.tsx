/*
 * Draws the summary tab: a card with GPS measurements, today's figures, two money tiles and a
 * small chart of the week. The report feeds the measurements and the average workday, the finance
 * data feeds money and trips, and the rhythm feeds the chart. The cards are drawn whether or not
 * the finance data has arrived. Nothing is stored here; pressing the chart card asks the parent to
 * switch tabs.
 */
import { Text, useWindowDimensions, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Card } from '@/core/ui/Card';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { useLargeLetters } from '@/core/ui/useLargeLetters';
import { Figures } from '@/driver/home/kit/Figures';
import { SectionHead } from '@/driver/home/kit/SectionHead';
import type { FinanceReport } from '@/driver/home/money/finance';
import { motionBreakdown, motionSummary } from '@/driver/journey/motionTexts';
import { dayText, durationText, usdText } from '@/driver/kit/formats';
import { NothingYet } from '@/driver/kit/NothingYet';

import { Bars } from './Bars';
import { todayTexts } from './todayTexts';
import { type ActivityReport, averageWorkdayMinutes, type Rhythm } from './workRhythm';

interface Props {
  report: ActivityReport;
  rhythm: Rhythm;
  /**
   * May be missing: `todayTexts` handles that for today's figures, and the tiles then pass
   * `undefined` to `usdText`.
   */
  finance: FinanceReport | null | undefined;
  /**
   * Goes only to `todayTexts`, where it chooses between "—" and a zero for today's trips and
   * earnings.
   */
  marksUnknown: boolean;
  /**
   * The whole chart card is the button, not just its "Ver detalle" link, which is plain text with
   * an icon.
   */
  onRhythm: () => void;
}

export function Summary({ report, rhythm, finance, marksUnknown, onRhythm }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { height } = useWindowDimensions();
  const today = todayTexts(finance, marksUnknown);
  // 17% of the window's height, kept between 92 and 172: a height of 800 gives 136, 500 would give
  // 85 and is raised to 92, and 1100 would give 187 and is cut to 172. The hook renders again when
  // the window changes, so rotation is followed.
  const barsHeight = Math.min(172, Math.max(92, Math.round(height * 0.17)));
  // The average here is for each session: the report's own figure or, if that is missing or 0, the
  // active minutes divided by the sessions, so 125 minutes in 2 sessions give 62.5. It can differ
  // from `rhythm.averageMinutes`, which is for each active day of the listed days.
  return (
    <>
      <Motion stats={report.keltoMotion} />
      <Card>
        <Figures
          figures={[
            {
              eyebrow: 'GENERADO HOY',
              value: today.earned,
              label: 'Ganancia',
            },
            {
              eyebrow: 'VIAJES HOY',
              value: today.trips,
              label: 'Completados',
            },
            {
              eyebrow: 'PROMEDIO',
              value: durationText(averageWorkdayMinutes(report)),
              label: 'Por jornada',
            },
          ]}
        />
      </Card>
      <View style={styles.tiles}>
        <ActivitySnapshot
          icon="cash-outline"
          value={usdText(finance?.earnings.monthUsd)}
          label="Generado en 30 días"
        />
        <ActivitySnapshot
          icon="trending-up-outline"
          value={usdText(finance?.averageFareUsd)}
          label="Promedio por viaje"
        />
      </View>
      <Press accessibilityLabel="Ver ritmo de trabajo de los últimos siete días" onPress={onRhythm}>
        <Card style={styles.week}>
          <SectionHead
            eyebrow="ESTA SEMANA"
            title="Tu ritmo de trabajo"
            side={
              <View style={styles.link}>
                <Text style={styles.linkText}>Ver detalle</Text>
                <Icon name="chevron-forward" size={15} color={colors.blueText} />
              </View>
            }
          />
          {rhythm.days.length > 0 ? (
            <Bars days={rhythm.days} height={barsHeight} worked={0.08} />
          ) : (
            <NothingYet
              icon="stats-chart-outline"
              text="Las jornadas registradas aparecerán aquí."
            />
          )}
        </Card>
      </Press>
    </>
  );
}

/**
 * The measured texts need at least one trusted sample. Until then the card stays in place and
 * explains when the figures will appear.
 */
function Motion({ stats }: { stats: ActivityReport['keltoMotion'] }) {
  const { styles, colors } = useThemed(sheet);
  // A missing count becomes `NaN`, and `NaN > 0` is false, so missing statistics, a missing count
  // and a count of 0 all lead to the explanation.
  const isMeasured = Number(stats?.trustedSamples) > 0;
  return (
    <Card style={styles.motion}>
      <Icon name="navigate-circle-outline" size={22} color={colors.blueText} />
      <View style={styles.words}>
        {isMeasured ? (
          <>
            <Text style={styles.strong}>{motionSummary(stats)} GPS medidos</Text>
            <Text style={styles.note}>{motionBreakdown(stats)}</Text>
            <Text style={styles.note}>
              Medición disponible desde {dayText(stats?.trackingSince)}
            </Text>
          </>
        ) : (
          <Text style={styles.note}>
            Las estadísticas verificadas de vueltas y distancia estarán disponibles al registrar una
            jornada con GPS preciso.
          </Text>
        )}
      </View>
    </Card>
  );
}

interface SnapshotProps {
  icon: IconName;
  /**
   * Already formatted by the caller, and cut off after one line.
   */
  value: string;
  label: string;
}

function ActivitySnapshot({ icon, value, label }: SnapshotProps) {
  const { styles, colors } = useThemed(sheet);
  // Two tiles of 46% fit side by side with the gap between them and grow to fill the row. With
  // large text each has a basis of 100%, so `flexWrap` puts them on separate lines.
  const isLarge = useLargeLetters();
  return (
    <Card accessible style={[styles.tile, isLarge && styles.wide]}>
      <View style={styles.badge}>
        <Icon name={icon} size={18} color={colors.navy} />
      </View>
      <View style={styles.words}>
        <Text numberOfLines={1} style={styles.strong}>
          {value}
        </Text>
        <Text numberOfLines={2} style={styles.note}>
          {label}
        </Text>
      </View>
    </Card>
  );
}

/**
 * `minWidth: 0` lets a flex item become narrower than its content, which browsers otherwise
 * prevent, so long texts are cut or wrapped instead of widening the tile.
 */
const sheet = createThemedStyleSheet((c) => ({
  motion: { flexDirection: 'row', alignItems: 'center', gap: 11, padding: 13 },
  words: { flex: 1, minWidth: 0, gap: 1 },
  strong: { ...texts.strong, color: c.text },
  note: { ...texts.note, lineHeight: 16, color: c.muted },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  tile: {
    flexGrow: 1,
    flexBasis: '46%',
    minWidth: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 9,
    padding: 12,
  },
  wide: { flexBasis: '100%' },
  badge: {
    width: 36,
    height: 36,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.softLime,
  },
  week: { gap: 14 },
  link: { flexDirection: 'row', alignItems: 'center', gap: 2 },
  linkText: { ...texts.label, color: c.blue },
}));
