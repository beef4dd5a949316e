/*
 * Draws one support case as a strip with the staff and the case's status, the thread of messages,
 * and the composer below it. It has no state of its own: case, unsent text and busy flag come from
 * `useDriverSupport`, through the props that SupportScreen spreads here. Typing goes back through
 * `message.setText`, and sending through `message.send`, which has the case read again so that the
 * new bubble arrives with `ticket`.
 */
import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { localTime } from '@/core/tools/localTime';
import { ChatBubble } from '@/core/ui/chat/ChatBubble';
import { ChatComposer } from '@/core/ui/chat/ChatComposer';
import { ChatThread } from '@/core/ui/chat/ChatThread';
import { StaffAvatar } from '@/core/ui/chat/StaffAvatar';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';

import { useDriverResponsive } from '../useDriverResponsive';
import type { useDriverSupport } from './useDriverSupport';

/** One case: who answers, what was written, and where to write. */
export function Conversation({
  ticket,
  hasFailed,
  message,
  busy,
}: ReturnType<typeof useDriverSupport>) {
  const { styles, colors } = useThemed(sheet);
  // This goes by the size of the window, not the kind of device: a phone held sideways at 844 by
  // 390 counts too, as its width reaches 768, and gets the column of up to 980 instead of 760.
  const { isTabletLandscape } = useDriverResponsive();
  // Keep everything in one column, so that the text field is right below the messages.
  const column = isTabletLandscape ? styles.wideColumn : styles.column;
  const messages = ticket?.messages ?? [];
  // Without a ticket there is a spinner, or nothing once the read has failed, since SupportScreen
  // shows that error above. A ticket with no messages gets the empty text. A failed poll doesn't
  // hide a ticket that was read before. The role is compared in upper case, so 'admin' and 'ADMIN'
  // both give a staff bubble, and any other role gives a user bubble.
  return (
    <>
      <View style={[styles.strip, column]}>
        <StaffAvatar size={38} />
        <View style={styles.words}>
          <Text style={styles.name}>Equipo Kelto</Text>
          <Text numberOfLines={1} style={styles.note}>
            {ticket?.statusLabel || 'Conversación abierta'}
          </Text>
        </View>
        <View style={styles.pill}>
          <View style={styles.dot} />
          <Text style={styles.pillText}>CHAT</Text>
        </View>
      </View>
      <ChatThread style={column}>
        {!ticket && !hasFailed && <Spinner color={colors.navy} />}
        {ticket && messages.length === 0 && <Text style={styles.empty}>Aún no hay mensajes.</Text>}
        {messages.map(({ id, senderRole, body, createdAt }) => (
          <ChatBubble
            key={id}
            from={String(senderRole).toUpperCase() === 'ADMIN' ? 'staff' : 'user'}
            body={body}
            time={localTime(createdAt)}
          />
        ))}
      </ChatThread>
      <View style={[styles.foot, column]}>
        <ChatComposer
          text={message.text}
          placeholder="Escribe un mensaje…"
          busy={busy}
          onChange={message.setText}
          onSend={() => void message.send()}
        />
      </View>
    </>
  );
}

/**
 * `words` takes the room between avatar and pill, so a long status is cut to one line and doesn't
 * push the pill out.
 */
const sheet = createThemedStyleSheet((c) => ({
  strip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingVertical: 10,
    borderBottomWidth: 1,
    borderBottomColor: c.line,
  },
  words: { flex: 1, minWidth: 0 },
  name: { ...texts.strong, color: c.text },
  note: { ...texts.note, color: c.muted },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 10,
    paddingVertical: 5,
    borderRadius: 99,
    backgroundColor: c.successSoft,
  },
  dot: { width: 7, height: 7, borderRadius: 4, backgroundColor: c.green },
  pillText: { ...texts.eyebrow, color: c.text },
  column: { alignSelf: 'center', width: '100%', maxWidth: 760, paddingHorizontal: 14 },
  // Use a percentage for the margin: a browser on a computer shows the page as narrow as on a
  // phone.
  wideColumn: { alignSelf: 'center', width: '100%', maxWidth: 980, paddingHorizontal: '3%' },
  empty: { ...texts.body, marginTop: 24, textAlign: 'center', color: c.muted },
  foot: { paddingVertical: 10 },
}));
