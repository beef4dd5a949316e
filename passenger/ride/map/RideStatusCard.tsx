import { Text, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { IconButton } from '@/core/ui/IconButton';
import { texts } from '@/core/ui/texts';
import { StatusChip } from '@/passenger/kit/StatusChip';

import type { PlannerStage } from '../stage';

interface Props {
  stage: PlannerStage;
  realtimeConnected: boolean;
  /** Cancels the ride at once, without asking. */
  onCancel: () => void;
}

const NEWS: Partial<Record<PlannerStage, [title: string, text: string]>> = {
  MATCHED: ['¡Encontramos tu Kelto!', 'Ya va hacia tu lugar de recogida.'],
  COMPLETED: ['Viaje completado', 'Tu Kelto finalizó este recorrido.'],
};

/** Says briefly that a vehicle has accepted the ride, or that the ride is over. */
export function RideStatusCard({ stage, realtimeConnected, onCancel }: Props) {
  const { styles, colors } = useThemed(sheet);
  const news = NEWS[stage];
  if (!news) return null;
  const isMatched = stage === 'MATCHED';
  return (
    <View style={styles.card}>
      <Icon
        name={isMatched ? 'car-sport' : 'checkmark-circle'}
        size={22}
        color={isMatched ? colors.blueText : colors.green}
      />
      <View style={styles.words}>
        <Text style={styles.title}>{news[0]}</Text>
        <Text style={styles.text}>{news[1]}</Text>
        {isMatched && (
          <StatusChip
            tone={realtimeConnected ? 'green' : 'warning'}
            label={realtimeConnected ? 'EN VIVO' : 'ACTUALIZANDO'}
          />
        )}
      </View>
      {isMatched && <IconButton icon="close" label="Cancelar viaje" onPress={onCancel} />}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    padding: 11,
    borderRadius: radius.lg,
  },
  words: { flex: 1, minWidth: 0, gap: 1 },
  title: { ...texts.strong, color: c.text },
  text: { ...texts.note, color: c.muted },
}));
