import { Pressable, Text, View } from 'react-native';

import { colors, createThemedStyleSheet, fonts, radius } from '@/core/theme/passengerTheme';
import { Icon, type IconName } from '@/core/ui/Icon';

interface Props {
  unread: number;
  read: number;
  support: number;
  onReadAll: () => void;
}

export function NotificationSummary({ unread, read, support, onReadAll }: Props) {
  return (
    <View style={styles.card}>
      <View style={styles.top}>
        <View style={styles.badge}>
          <Icon
            name={unread ? 'notifications' : 'checkmark-done'}
            size={22}
            color={colors.brandNavy}
          />
        </View>
        <View style={styles.texts}>
          <Text style={styles.eyebrow}>RESUMEN</Text>
          <Text style={styles.title}>{unread ? `${unread} pendientes` : 'Todo al día'}</Text>
          <Text style={styles.text}>
            {unread ? 'Revisa primero las nuevas.' : 'No tienes alertas nuevas.'}
          </Text>
        </View>
        {unread > 0 && (
          <Pressable
            accessibilityRole="button"
            onPress={onReadAll}
            style={({ pressed }) => [styles.button, pressed && styles.pressed]}
          >
            <Icon name="checkmark-done" size={17} color={colors.onNavy} />
            <Text style={styles.buttonText}>Leer todas</Text>
          </Pressable>
        )}
      </View>
      <View style={styles.metrics}>
        <MiniMetric icon="mail-unread-outline" value={unread} label="No leídas" tone="navy" />
        <MiniMetric icon="archive-outline" value={read} label="Leídas" />
        <MiniMetric icon="help-buoy-outline" value={support} label="Soporte" />
      </View>
    </View>
  );
}

interface MetricProps {
  icon: IconName;
  value: number;
  label: string;
  tone?: 'navy';
}

function MiniMetric({ icon, value, label, tone }: MetricProps) {
  const isNavy = tone === 'navy';
  return (
    <View style={[styles.metric, isNavy && styles.navy]}>
      <Icon name={icon} size={16} color={isNavy ? colors.lime : colors.tealDark} />
      <Text style={[styles.value, isNavy && styles.onNavy]}>{value}</Text>
      <Text numberOfLines={1} style={[styles.label, isNavy && styles.onNavy]}>
        {label}
      </Text>
    </View>
  );
}

const styles = createThemedStyleSheet((c) => ({
  card: {
    gap: 12,
    padding: 14,
    marginBottom: 12,
    borderRadius: radius.lg,
    borderWidth: 1,
    borderColor: c.line,
    backgroundColor: c.surface,
  },
  top: { flexDirection: 'row', alignItems: 'center', gap: 11 },
  badge: {
    width: 44,
    height: 44,
    borderRadius: 15,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.lime,
  },
  texts: { flex: 1, minWidth: 0 },
  eyebrow: { fontFamily: fonts.bold, fontSize: 10, letterSpacing: 1, color: c.muted },
  title: { fontFamily: fonts.black, fontSize: 17, color: c.text },
  text: { fontFamily: fonts.medium, fontSize: 12, color: c.muted },
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 44,
    paddingHorizontal: 12,
    borderRadius: radius.md,
    backgroundColor: c.navyLight,
  },
  pressed: { opacity: 0.8 },
  buttonText: { fontFamily: fonts.bold, fontSize: 13, color: c.onNavy },
  metrics: { flexDirection: 'row', gap: 8 },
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
  value: { fontFamily: fonts.black, fontSize: 17, color: c.text },
  label: { fontFamily: fonts.medium, fontSize: 11, color: c.muted },
}));
