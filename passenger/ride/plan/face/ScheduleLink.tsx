import { useRouter } from 'expo-router';
import { Text } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { plainDecimal } from '@/domain/coordinates';

import { usePlan } from '../plannerContext';
import type { PlanState } from '../state';

const scheduled = (state: PlanState) => {
  const { origin, destination, originLabel, originIsKnown, params, demo } = state;
  const isOwn = !demo && !params.demoUnitId && !params.quickUnitId;
  if (!isOwn || !destination || !originIsKnown) return null;
  return {
    originLat: plainDecimal(origin.latitude),
    originLng: plainDecimal(origin.longitude),
    destinationLat: plainDecimal(destination.latitude),
    destinationLng: plainDecimal(destination.longitude),
    originLabel,
    destinationLabel: destination.address || destination.label,
  };
};

/** A link to reserve the same trip for another time. */
export function ScheduleLink() {
  const { styles, colors } = useThemed(sheet);
  const router = useRouter();
  const params = usePlan(scheduled);
  if (!params) return null;
  return (
    <Press
      onPress={() => router.push({ pathname: '/passenger/(tabs)/profile/scheduled-rides', params })}
      style={styles.row}
    >
      <Icon name="calendar-outline" size={18} color={colors.blueText} />
      <Text style={[styles.text, styles.fill]}>Programar viaje</Text>
      <Icon name="chevron-forward" size={17} color={colors.muted} />
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  fill: { flex: 1 },
  row: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 9,
    minHeight: 46,
    paddingHorizontal: 12,
    borderRadius: 14,
  },
  text: { fontFamily: fonts.bold, fontSize: 13, color: c.text },
}));
