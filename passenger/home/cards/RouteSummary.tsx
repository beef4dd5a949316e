import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import type { Direction } from '@/domain/values';

import type { RouteDetails } from '../state/routeDetails';

interface Props {
  details: RouteDetails;
  sense?: Direction;
  onPress: () => void;
}

export const UNKNOWN_FARE = 'Tarifa por confirmar';

/** The name, direction, fare and length of the shown trayecto, for a navy background. */
export function RouteSummary({ details, sense, onPress }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { name, toward, distance, duration } = details;
  const fare = details.fare ?? UNKNOWN_FARE;
  const way = toward && `Hacia ${toward}`;
  const direction = [way, sense && (sense === 'IDA' ? 'Ida' : 'Vuelta')].filter(Boolean);
  const length = [distance, duration].filter(Boolean);
  return (
    <Press
      accessibilityLabel={[name, way, fare, 'Ver acceso al trayecto'].filter(Boolean).join('. ')}
      onPress={onPress}
      style={styles.summary}
    >
      <View style={styles.texts}>
        <Text numberOfLines={1} style={styles.name}>
          {name}
        </Text>
        {direction.length > 0 && <Text style={styles.text}>{direction.join(' · ')}</Text>}
        <Text style={styles.fare}>{fare}</Text>
        {length.length > 0 && <Text style={styles.text}>{length.join(' · ')}</Text>}
      </View>
      <Icon name="expand-outline" size={18} color={colors.onNavy} />
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  summary: { flexDirection: 'row', alignItems: 'center', gap: 8, padding: 10 },
  texts: { flex: 1, minWidth: 0, gap: 1 },
  name: { ...texts.strong, color: c.onNavy },
  text: { ...texts.note, color: c.onNavy },
  fare: { ...texts.label, color: c.onNavy },
}));
