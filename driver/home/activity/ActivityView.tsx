/*
 * Draws the driver's activity view: a header with the totals of the reported period, a tab picker,
 * and below it the body of the chosen tab. On each render the report is turned into one rhythm
 * that the summary, the chart and the log share, so they agree on the days; the summary also gets
 * the report itself and the finance figures. The chosen tab is the only state held directly here,
 * while the data and the refreshing flag come from the parent. The text size decides whether the
 * header stays fixed above the list or scrolls with it.
 */
import { useState } from 'react';
import { RefreshControl, ScrollView, Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { useLargeLetters } from '@/core/ui/useLargeLetters';
import { Choices } from '@/driver/home/kit/Choices';
import { Figures } from '@/driver/home/kit/Figures';
import { ScreenReveal } from '@/driver/home/kit/ScreenReveal';
import { SectionHead } from '@/driver/home/kit/SectionHead';
import type { FinanceReport } from '@/driver/home/money/finance';
import { usePull } from '@/driver/kit/usePull';

import { DayLog } from './DayLog';
import { Summary } from './Summary';
import { WeekChart } from './WeekChart';
import { type ActivityReport, connectedTime, periodLabel, rhythmOf } from './workRhythm';

interface Props {
  /**
   * Null or undefined is drawn as an empty report, with zeros and placeholder texts, not as a
   * blank view.
   */
  activity: ActivityReport | null | undefined;
  finance: FinanceReport | null | undefined;
  /** Shows "—" instead of 0 for a figure that hasn't arrived. */
  marksUnknown?: boolean;
  refreshing: boolean;
  onBalance: () => void;
  onRefresh: () => void;
}

/**
 * The keys are the possible values of `tab`. A new tab needs an entry here and a matching branch
 * inside the scroll view, or choosing it would show an empty body.
 */
const TABS = { resumen: 'Resumen', ritmo: 'Ritmo', registro: 'Registro' };

/** "Actividad": how long, how far and how often the driver works. */
export function ActivityView({
  activity,
  finance,
  marksUnknown = false,
  refreshing,
  onBalance,
  onRefresh,
}: Props) {
  const { styles, colors } = useThemed(sheet);
  const [tab, setTab] = useState<keyof typeof TABS>('resumen');
  // The result is spread into `RefreshControl`, so it has to carry that component's props,
  // including the required `refreshing`.
  const pull = usePull(refreshing, onRefresh);
  // The helpers destructure the report and fill in their own defaults. Destructuring null would
  // throw, so a missing report becomes an empty object first.
  const report = activity ?? {};
  const rhythm = rhythmOf(report);
  // A fixed header grows with the text and leaves the list less room, so with large text the
  // header moves into the list and scrolls away with it.
  const isLarge = useLargeLetters();
  // Placed in exactly one of two spots, chosen by `isLarge`. `tab` lives in this component and not
  // in the header, so the choice survives when the header changes places.
  const head = (
    <>
      <ScreenReveal>
        <SectionHead
          large
          eyebrow="ACTIVIDAD"
          title="Tu operación"
          caption="Jornadas, ritmo y rendimiento en un solo lugar."
          side={
            <Press onPress={onBalance} style={styles.link}>
              <Icon name="wallet-outline" size={17} color={colors.blueText} />
              <Text maxFontSizeMultiplier={1.2} style={styles.linkText}>
                Ganancias
              </Text>
            </Press>
          }
        />
      </ScreenReveal>
      <ScreenReveal delay={35} style={styles.hero}>
        <View style={styles.heroTop}>
          <View accessible style={styles.words}>
            <Text style={styles.heroNote}>{periodLabel(report)}</Text>
            <Text maxFontSizeMultiplier={1.3} style={styles.heroTime}>
              {connectedTime(report)}
            </Text>
            <Text style={styles.heroNote}>Tiempo conectado</Text>
          </View>
          <Icon name="pulse" size={34} color={colors.brandLime} />
        </View>
        <Figures
          onNavy
          figures={[
            { value: String(report.sessions ?? 0), label: 'Jornadas' },
            { value: `${(report.distanceKm ?? 0).toFixed(1)} km`, label: 'Dist. estimada' },
            { value: String(report.daysWorked ?? 0), label: 'Días activos' },
          ]}
        />
      </ScreenReveal>
      <Choices choices={TABS} chosen={tab} onChoose={setTab} />
    </>
  );
  // Only the chosen tab's body is mounted. The summary's `onRhythm` sets the same state as the
  // picker, so the picker follows when the driver opens the chart from the summary.
  return (
    <View style={styles.view}>
      {!isLarge && head}
      {/* A new list for each tab starts at its top. With large text, the tabs are inside the
          list, so it stays. */}
      <ScrollView
        key={isLarge ? '' : tab}
        // Focusable, so that it can be scrolled with the keyboard.
        tabIndex={0}
        refreshControl={<RefreshControl {...pull} />}
        showsVerticalScrollIndicator={false}
        style={styles.scroll}
        contentContainerStyle={styles.content}
      >
        {isLarge && head}
        <ScreenReveal style={styles.body}>
          {tab === 'resumen' && (
            <Summary
              report={report}
              rhythm={rhythm}
              finance={finance}
              marksUnknown={marksUnknown}
              onRhythm={() => setTab('ritmo')}
            />
          )}
          {tab === 'ritmo' && <WeekChart rhythm={rhythm} />}
          {tab === 'registro' && <DayLog rhythm={rhythm} />}
        </ScreenReveal>
      </ScrollView>
    </View>
  );
}

/**
 * `view` fills its parent and `scroll` takes the height that a fixed header leaves, so the list
 * scrolls within the rest of the screen.
 */
const sheet = createThemedStyleSheet((c) => ({
  view: { flex: 1, gap: 10 },
  link: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 44,
    paddingHorizontal: 12,
    borderRadius: 14,
  },
  linkText: { ...texts.label, color: c.blue },
  hero: {
    gap: 12,
    padding: 16,
    borderRadius: 20,
    borderWidth: 1,
    borderColor: 'rgba(133,184,255,.28)',
    backgroundColor: c.brandNavy,
    __keltoFixedColors: true,
  },
  heroTop: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1 },
  heroNote: { ...texts.note, color: '#BFD0E4', __keltoFixedColors: true },
  heroTime: { fontFamily: fonts.black, fontSize: 32, lineHeight: 39, color: c.white },
  scroll: { flex: 1 },
  content: { gap: 10, paddingBottom: 18 },
  body: { gap: 12 },
}));
