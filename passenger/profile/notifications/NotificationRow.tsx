import { Pressable, Text, View } from 'react-native';

import { naturalSystemText } from '@/core/api/errorTexts';
import { serviceNow } from '@/core/api/serviceTime';
import { colors, createThemedStyleSheet, fonts, radius } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';
import type { Notification } from '@/domain/messages';

import { categoryVisual, relativeTime } from './notificationRules';
import { leadsOn } from './useNotifications';

interface Props {
  row: Notification;
  onOpen: (row: Notification) => void;
  onRemove: (id: string) => void;
}

export function NotificationRow({ row, onOpen, onRemove }: Props) {
  const { icon, label, strong, soft } = categoryVisual(row);
  const isUnread = !row.readAt;
  const title = naturalSystemText(row.title || 'Kelto');
  return (
    <View style={[styles.card, isUnread && styles.unread]}>
      <Pressable
        accessibilityRole="button"
        accessibilityHint={isUnread ? 'Sin leer' : undefined}
        onPress={() => onOpen(row)}
        style={({ pressed }) => [styles.main, pressed && styles.pressed]}
      >
        <View style={[styles.tile, { backgroundColor: colors[soft] }]}>
          <Icon name={icon} size={20} color={colors[strong]} />
        </View>
        <View style={styles.texts}>
          <View style={styles.line}>
            <Text numberOfLines={1} style={styles.title}>
              {title}
            </Text>
            {isUnread && <View style={styles.dot} />}
          </View>
          <Text numberOfLines={2} style={styles.text}>
            {naturalSystemText(row.message || row.body || 'Tienes una actualización.')}
          </Text>
          <View style={styles.line}>
            <Text style={styles.time}>{relativeTime(row.createdAt, serviceNow())}</Text>
            <View style={[styles.pill, { backgroundColor: colors[soft] }]}>
              <Text style={[styles.pillText, { color: colors[strong] }]}>{label}</Text>
            </View>
          </View>
        </View>
        {leadsOn(row) && <Icon name="chevron-forward" size={18} color={colors.muted} />}
      </Pressable>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`Eliminar la alerta ${title}`}
        onPress={() => onRemove(row.id)}
        style={({ pressed }) => [styles.remove, pressed && styles.pressed]}
      >
        <Icon name="close-circle-outline" size={21} color={colors.muted} />
      </Pressable>
    </View>
  );
}

const styles = createThemedStyleSheet((c) => ({
  card: {
    flexDirection: 'row',
    alignItems: 'stretch',
    borderRadius: radius.lg,
    borderWidth: 1,
    borderColor: c.line,
    backgroundColor: c.surface,
  },
  unread: { borderColor: c.skyStrong, backgroundColor: c.sky },
  main: {
    flex: 1,
    minWidth: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 11,
    paddingVertical: 12,
    paddingLeft: 12,
  },
  pressed: { opacity: 0.7 },
  tile: {
    width: 42,
    height: 42,
    borderRadius: 14,
    alignItems: 'center',
    justifyContent: 'center',
  },
  texts: { flex: 1, minWidth: 0, gap: 4 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 7 },
  title: { flexShrink: 1, fontFamily: fonts.bold, fontSize: 14, color: c.text },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: c.green },
  text: { fontFamily: fonts.medium, fontSize: 13, lineHeight: 18, color: c.muted },
  time: { fontFamily: fonts.medium, fontSize: 11, color: c.muted },
  pill: { paddingHorizontal: 8, paddingVertical: 2, borderRadius: radius.pill },
  pillText: { fontFamily: fonts.bold, fontSize: 11 },
  remove: { width: 44, alignItems: 'center', justifyContent: 'center' },
}));
