import { useLocalSearchParams } from 'expo-router';
import { ScrollView, Text, View } from 'react-native';

import { serviceNow } from '@/core/api/serviceTime';
import { isWaiting } from '@/core/data/useScreenQuery';
import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { localTime } from '@/core/tools/localTime';
import { useWayBack } from '@/core/tools/useWayBack';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { bordered } from '@/core/ui/bordered';
import { ChatBubble } from '@/core/ui/chat/ChatBubble';
import { ChatComposer } from '@/core/ui/chat/ChatComposer';
import { ChatThread } from '@/core/ui/chat/ChatThread';
import { StaffAvatar } from '@/core/ui/chat/StaffAvatar';
import { Icon } from '@/core/ui/Icon';
import { IconButton } from '@/core/ui/IconButton';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { isFinished, type SupportTicket } from '@/domain/messages';
import { ErrorState } from '@/passenger/kit/ErrorState';
import { LoadingState } from '@/passenger/kit/LoadingState';
import { OfflineBar } from '@/passenger/kit/OfflineBar';
import { textParam } from '@/passenger/kit/routeParams';
import { Screen } from '@/passenger/kit/Screen';

import { conversationOf, dayLabel, statusVisual } from './supportRules';
import { useConversation } from './useConversation';

const STAFF = 'Soporte Kelto';

export function SupportConversation() {
  const { styles } = useThemed(sheet);
  const { id } = useLocalSearchParams<{ id: string }>();
  const { query, failure, text, setText, busy, error, send } = useConversation(textParam(id));
  const ticket = query.data;

  if (isWaiting(query) && !failure) {
    return (
      <Screen>
        <LoadingState label="Abriendo el chat…" />
      </Screen>
    );
  }
  if (!ticket) {
    return (
      <Screen>
        <OfflineBar />
        {failure ? (
          <ErrorState message={failure.message} onRetry={() => void query.refetch()} />
        ) : (
          <ErrorState message="No encontramos esta conversación." />
        )}
      </Screen>
    );
  }

  const isOpen = !isFinished(ticket);
  return (
    <Screen scroll={false} fill compact flushBottom avoidsKeyboard>
      <OfflineBar />
      <Head isOpen={isOpen} />
      <CaseBar ticket={ticket} />
      <Thread ticket={ticket} />
      <View style={styles.foot}>
        <ScrollView
          horizontal
          showsHorizontalScrollIndicator={false}
          keyboardShouldPersistTaps="handled"
          style={styles.strip}
          contentContainerStyle={styles.replies}
        >
          {conversationOf(ticket.category).replies.map((reply) => (
            <Press key={reply} onPress={() => setText(reply)} style={styles.reply}>
              <Text style={styles.replyText}>{reply}</Text>
            </Press>
          ))}
        </ScrollView>
        {!!error && (
          <Text {...ANNOUNCED_ERROR} style={styles.error}>
            {error}
          </Text>
        )}
        <ChatComposer
          text={text}
          placeholder={isOpen ? 'Escribe un mensaje' : 'Escribe para reabrir el chat'}
          busy={busy}
          onChange={setText}
          onSend={() => void send()}
        />
      </View>
    </Screen>
  );
}

function Head({ isOpen }: { isOpen: boolean }) {
  const { styles } = useThemed(sheet);
  const goBack = useWayBack('/passenger/(tabs)/profile/support');
  return (
    <View style={styles.head}>
      <IconButton icon="arrow-back" label="Volver" onPress={goBack} />
      <StaffAvatar size={42} isPresent={isOpen} />
      <View style={styles.fill}>
        <Text accessibilityRole="header" style={styles.title}>
          {STAFF}
        </Text>
        <Text numberOfLines={1} style={styles.note}>
          {isOpen ? 'En línea · responde por este chat' : 'Conversación cerrada'}
        </Text>
      </View>
    </View>
  );
}

function CaseBar({ ticket }: { ticket: SupportTicket }) {
  const { styles, colors } = useThemed(sheet);
  const { category, categoryLabel, code, subject, status, statusLabel } = ticket;
  return (
    <View style={styles.caseBar}>
      <Icon name={conversationOf(category).icon} size={20} color={colors.tealDark} />
      <View style={styles.fill}>
        <Text numberOfLines={1} style={styles.subject}>
          {subject}
        </Text>
        <Text numberOfLines={1} style={styles.note}>
          {[categoryLabel || category, code].filter(Boolean).join(' · ')}
        </Text>
      </View>
      <View style={styles.status}>
        <Text numberOfLines={1} style={styles.statusText}>
          {statusLabel || statusVisual(status).label}
        </Text>
      </View>
    </View>
  );
}

function Thread({ ticket }: { ticket: SupportTicket }) {
  const { styles } = useThemed(sheet);
  const messages = ticket.messages ?? [];
  return (
    <ChatThread>
      <Text style={styles.day}>
        {dayLabel(messages[0]?.createdAt ?? ticket.createdAt, serviceNow())}
      </Text>
      {messages.length === 0 && (
        <ChatBubble
          from="staff"
          sender={STAFF}
          body={conversationOf(ticket.category).greeting}
          time="Ahora"
        />
      )}
      {messages.map(({ id, senderRole, body, createdAt }, index) => {
        const isStaff = senderRole === 'ADMIN';
        return (
          <ChatBubble
            key={id}
            from={isStaff ? 'staff' : 'user'}
            sender={isStaff ? STAFF : undefined}
            body={body}
            time={localTime(createdAt) || 'Ahora'}
            tail={messages[index + 1]?.senderRole !== senderRole}
            isReceived={!isStaff}
          />
        );
      })}
    </ChatThread>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  fill: { flex: 1, minWidth: 0 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 11, marginBottom: 10 },
  title: { ...texts.section, color: c.text },
  note: { ...texts.note, color: c.muted },
  caseBar: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    padding: 11,
    borderRadius: radius.md,
  },
  subject: { ...texts.strong, color: c.text },
  status: {
    maxWidth: '40%',
    paddingHorizontal: 9,
    paddingVertical: 4,
    borderRadius: radius.pill,
    backgroundColor: c.successSoft,
  },
  statusText: { ...texts.label, fontSize: 11, color: c.green },
  day: {
    ...texts.note,
    alignSelf: 'center',
    marginBottom: 4,
    paddingHorizontal: 12,
    paddingVertical: 4,
    borderRadius: radius.pill,
    overflow: 'hidden',
    color: c.muted,
    backgroundColor: c.surfaceAlt,
  },
  // Leaves room for the middle tab button, which sticks out into the page.
  foot: { gap: 9, paddingTop: 8, paddingBottom: 24 },
  strip: { flexGrow: 0 },
  replies: { gap: 8 },
  reply: {
    ...bordered(c),
    minHeight: 40,
    justifyContent: 'center',
    paddingHorizontal: 13,
    borderRadius: radius.pill,
  },
  replyText: { ...texts.label, color: c.text },
  error: { ...texts.label, color: c.danger },
}));
