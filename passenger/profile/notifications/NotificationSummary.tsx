import { Text, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { Button } from '@/core/ui/Button';
import { Card } from '@/core/ui/Card';
import { Icon, type IconName } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';
import { useWordRoom } from '@/passenger/kit/useWordRoom';

interface Props {
  unread: number;
  read: number;
  support: number;
  onReadAll: () => void;
}

export function NotificationSummary({ unread, read, support, onReadAll }: Props) {
  const { styles, colors } = useThemed(sheet);
  const room = useWordRoom(100);
  return (
    <Card style={styles.card}>
      <View style={styles.top}>
        <View style={styles.badge}>
          <Icon
            name={unread ? 'notifications' : 'checkmark-done'}
            size={22}
            color={colors.brandNavy}
          />
        </View>
        <View style={[styles.words, room]}>
          <Text style={styles.eyebrow}>RESUMEN</Text>
          <Text style={styles.title}>{unread ? `${unread} pendientes` : 'Todo al día'}</Text>
          <Text style={styles.text}>
            {unread ? 'Revisa primero las nuevas.' : 'No tienes alertas nuevas.'}
          </Text>
        </View>
        {unread > 0 && (
          <Button
            kind="blue"
            icon="checkmark-done"
            label="Leer todas"
            onPress={onReadAll}
            style={styles.readAll}
          />
        )}
      </View>
      <View style={styles.metrics}>
        <MiniMetric icon="mail-unread-outline" value={unread} label="No leídas" tone="navy" />
        <MiniMetric icon="archive-outline" value={read} label="Leídas" />
        <MiniMetric icon="help-buoy-outline" value={support} label="Soporte" />
      </View>
    </Card>
  );
}

interface MetricProps {
  icon: IconName;
  value: number;
  label: string;
  tone?: 'navy';
}

function MiniMetric({ icon, value, label, tone }: MetricProps) {
  const { styles, colors } = useThemed(sheet);
  const room = useWordRoom(76);
  const isNavy = tone === 'navy';
  return (
    <View style={[styles.metric, room, isNavy && styles.navy]}>
      <Icon name={icon} size={16} color={isNavy ? colors.lime : colors.tealDark} />
      <Text style={[styles.value, isNavy && styles.onNavy]}>{value}</Text>
      <Text numberOfLines={1} style={[styles.label, isNavy && styles.onNavy]}>
        {label}
      </Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: { gap: 12, padding: 14, marginBottom: 12 },
  top: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 11 },
  badge: {
    width: 44,
    height: 44,
    borderRadius: 15,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.lime,
  },
  words: { flex: 1 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  title: { ...texts.section, color: c.text },
  text: { ...texts.note, color: c.muted },
  readAll: { minHeight: 44, gap: 5, paddingHorizontal: 10 },
  metrics: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  metric: {
    flex: 1,
    minWidth: 0,
    gap: 1,
    padding: 10,
    borderRadius: radius.md,
    backgroundColor: c.surfaceAlt,
  },
  navy: { backgroundColor: c.brandNavy },
  onNavy: { color: c.white },
  value: { ...texts.section, color: c.text },
  label: { ...texts.note, fontSize: 11, color: c.muted },
}));
