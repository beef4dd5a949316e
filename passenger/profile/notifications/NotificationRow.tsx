import { Text, View } from 'react-native';

import { naturalSystemText } from '@/core/api/errorTexts';
import { serviceNow } from '@/core/api/serviceTime';
import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { Card } from '@/core/ui/Card';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import type { Notification } from '@/domain/messages';

import { categoryVisual, relativeTime } from './notificationRules';
import { leadsOn } from './useNotifications';

interface Props {
  row: Notification;
  onOpen: (row: Notification) => void;
  onRemove: (id: string) => void;
}

export function NotificationRow({ row, onOpen, onRemove }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { icon, label, strong, soft } = categoryVisual(row);
  const isUnread = !row.readAt;
  const title = naturalSystemText(row.title || 'Kelto');
  return (
    <Card style={[styles.card, isUnread && styles.unread]}>
      <Press
        accessibilityHint={isUnread ? 'Sin leer' : undefined}
        onPress={() => onOpen(row)}
        style={styles.main}
      >
        <View style={[styles.tile, { backgroundColor: colors[soft] }]}>
          <Icon name={icon} size={20} color={colors[strong]} />
        </View>
        <View style={styles.words}>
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
      </Press>
      <Press
        accessibilityLabel={`Eliminar la alerta ${title}`}
        onPress={() => onRemove(row.id)}
        style={styles.remove}
      >
        <Icon name="close-circle-outline" size={21} color={colors.muted} />
      </Press>
    </Card>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: { flexDirection: 'row', alignItems: 'stretch', padding: 0 },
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
  tile: {
    width: 42,
    height: 42,
    borderRadius: 14,
    alignItems: 'center',
    justifyContent: 'center',
  },
  words: { flex: 1, minWidth: 0, gap: 4 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 7 },
  title: { flexShrink: 1, ...texts.strong, color: c.text },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: c.green },
  text: { ...texts.body, lineHeight: 18, color: c.muted },
  time: { ...texts.note, fontSize: 11, color: c.muted },
  pill: { paddingHorizontal: 8, paddingVertical: 2, borderRadius: radius.pill },
  pillText: { ...texts.label, fontSize: 11 },
  remove: { width: 44, alignItems: 'center', justifyContent: 'center' },
}));
