/*
 * Draws a short activity strip for the dashboard, with three figures and a link. Today's trips and
 * earnings come from the finance data, and the connected time from the activity report, which
 * covers a longer period by default. The texts come from the same helpers as in the activity view,
 * so equal data reads the same in both places.
 */
import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { todayTexts } from '@/driver/home/activity/todayTexts';
import { connectedTime } from '@/driver/home/activity/workRhythm';
import { Figures } from '@/driver/home/kit/Figures';
import type { HomeData } from '@/driver/home/work/useHomeData';

interface Props {
  data: Pick<HomeData, 'finance' | 'activity'>;
  /** Shows "—" instead of 0 for a figure that hasn't arrived. */
  marksUnknown: boolean;
  /**
   * Only the link reacts to a press, not the whole strip; its `hitSlop` extends the touch area by
   * 10 on each side.
   */
  onPress: () => void;
}

/** Today's trips and earnings, and the time at work in the last days. */
export function ActivityStrip({ data: { finance, activity }, marksUnknown, onPress }: Props) {
  const { styles, colors } = useThemed(sheet);
  // The two figures can be missing separately: finance data without `passages` still gives
  // earnings, while the trips become "—" or 0.
  const today = todayTexts(finance, marksUnknown);
  // Without a report, the time is "0h 0m" over 30 days, the same default period as in
  // `periodLabel`.
  return (
    <View style={styles.strip}>
      <View style={styles.head}>
        <Text accessibilityRole="header" style={styles.title}>
          Mi actividad
        </Text>
        <Press hitSlop={10} onPress={onPress} style={styles.link}>
          <Text style={styles.linkText}>Ver actividad</Text>
          <Icon name="chevron-forward" size={15} color={colors.blueText} />
        </Press>
      </View>
      <Figures
        figures={[
          { value: today.trips, label: 'Viajes hoy' },
          { value: today.earned, label: 'Ganancia hoy' },
          {
            value: connectedTime(activity ?? {}),
            label: `Activo · ${activity?.periodDays ?? 30} días`,
          },
        ]}
      />
    </View>
  );
}

/**
 * The title takes the free width of its line, which pushes the link to the far edge.
 */
const sheet = createThemedStyleSheet((c) => ({
  strip: { gap: 8, paddingTop: 9, borderTopWidth: 1, borderTopColor: c.line },
  head: { flexDirection: 'row', alignItems: 'center' },
  title: { flex: 1, ...texts.strong, color: c.text },
  link: { flexDirection: 'row', alignItems: 'center', gap: 3 },
  linkText: { ...texts.label, color: c.blue },
}));
