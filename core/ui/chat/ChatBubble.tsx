import { Text, View } from 'react-native';

import { createSideStyleSheet, useSideThemed } from '@/core/theme/side';

import { Icon } from '../Icon';
import { texts } from '../texts';
import { StaffAvatar } from './StaffAvatar';

interface Props {
  /** Messages from the staff are on the left, the user's own on the right. */
  from: 'staff' | 'user';
  body: string;
  time: string;
  /** The name of the sender, shown above a message from the staff. */
  sender?: string;
  /** Whether the next message is from somebody else, or there is none. */
  tail?: boolean;
  /** Whether the service has received the message. */
  isReceived?: boolean;
}

/** One message of a conversation with Kelto's staff. */
export function ChatBubble({ from, body, time, sender, tail = true, isReceived = false }: Props) {
  const { styles, colors } = useSideThemed(sheet);
  const isStaff = from === 'staff';
  return (
    <View accessible style={[styles.row, !isStaff && styles.ownRow]}>
      {isStaff && <StaffAvatar size={28} />}
      <View
        style={[
          styles.bubble,
          isStaff ? styles.staff : styles.own,
          tail && (isStaff ? styles.staffTail : styles.ownTail),
        ]}
      >
        {!!sender && <Text style={styles.sender}>{sender}</Text>}
        <Text style={[styles.body, !isStaff && styles.ownBody]}>{body}</Text>
        <View style={styles.foot}>
          <Text style={[styles.time, !isStaff && styles.ownTime]}>{time}</Text>
          {isReceived && <Icon name="checkmark-done" size={14} color={colors.lime} />}
        </View>
      </View>
    </View>
  );
}

const TAIL = 4;

const sheet = createSideStyleSheet((c) => ({
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: 8, maxWidth: '88%' },
  ownRow: { alignSelf: 'flex-end', maxWidth: '82%' },
  bubble: {
    flexShrink: 1,
    gap: 3,
    paddingHorizontal: 13,
    paddingVertical: 9,
    borderRadius: 15,
    borderWidth: 1,
  },
  staff: { borderColor: c.line, backgroundColor: c.surface },
  own: { borderColor: 'rgba(133, 184, 255, 0.28)', backgroundColor: c.brandNavy },
  staffTail: { borderBottomLeftRadius: TAIL },
  ownTail: { borderBottomRightRadius: TAIL },
  sender: { ...texts.note, fontSize: 11, color: c.muted },
  body: { ...texts.body, fontSize: 14, lineHeight: 20, color: c.text },
  ownBody: { color: c.white },
  foot: { flexDirection: 'row', alignItems: 'center', alignSelf: 'flex-end', gap: 4 },
  time: { ...texts.note, fontSize: 11, color: c.muted },
  ownTime: { color: '#C4D3E6' },
}));
