import { Text, View } from 'react-native';

import { serviceNow } from '@/core/api/serviceTime';
import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import type { SupportTicket } from '@/domain/messages';

import { relativeTime } from '../notifications/notificationRules';
import { statusVisual } from './supportRules';

interface Props {
  ticket: SupportTicket;
  last: boolean;
  onPress: () => void;
}

export function TicketRow({ ticket, last, onPress }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { icon, label, strong, soft } = statusVisual(ticket.status);
  const isUnread = ticket.unreadCount > 0;
  const meta = [ticket.categoryLabel || ticket.category, ticket.code].filter(Boolean).join(' · ');
  return (
    <Press
      accessibilityHint={isUnread ? 'Sin leer' : undefined}
      onPress={onPress}
      style={[styles.row, !last && styles.ruled]}
    >
      <View style={[styles.tile, { backgroundColor: colors[soft] }]}>
        <Icon name={icon} size={20} color={colors[strong]} />
        {isUnread && <View style={styles.dot} />}
      </View>
      <View style={styles.words}>
        <View style={styles.line}>
          <Text numberOfLines={1} style={styles.subject}>
            {ticket.subject}
          </Text>
          <Text style={styles.note}>
            {relativeTime(ticket.lastMessageAt, serviceNow()).replace('Hace ', '')}
          </Text>
        </View>
        <Text numberOfLines={1} style={[styles.preview, isUnread && styles.unread]}>
          {ticket.lastMessage?.body || 'Consulta enviada'}
        </Text>
        <View style={styles.line}>
          <Text numberOfLines={1} style={[styles.note, styles.fill]}>
            {meta}
          </Text>
          <View style={[styles.chip, { backgroundColor: colors[soft] }]}>
            <Text numberOfLines={1} style={[styles.status, { color: colors[strong] }]}>
              {ticket.statusLabel || label}
            </Text>
          </View>
        </View>
      </View>
      <Icon name="chevron-forward" size={18} color={colors.muted} />
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  row: { flexDirection: 'row', alignItems: 'center', gap: 11, paddingVertical: 13 },
  ruled: { borderBottomWidth: 1, borderBottomColor: c.line },
  tile: {
    width: 42,
    height: 42,
    borderRadius: 14,
    alignItems: 'center',
    justifyContent: 'center',
  },
  dot: {
    position: 'absolute',
    top: -3,
    right: -3,
    width: 12,
    height: 12,
    borderRadius: 6,
    borderWidth: 2,
    borderColor: c.surface,
    backgroundColor: c.danger,
  },
  words: { flex: 1, minWidth: 0, gap: 3 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  fill: { flex: 1 },
  subject: { ...texts.strong, flex: 1, color: c.text },
  preview: { ...texts.body, color: c.muted },
  unread: { color: c.text },
  note: { ...texts.note, fontSize: 11, color: c.muted },
  chip: { paddingHorizontal: 8, paddingVertical: 2, borderRadius: radius.pill },
  status: { ...texts.label, fontSize: 11 },
}));
