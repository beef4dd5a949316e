/*
 * Shows the form that opens a new support case: a grid of topics, a text field, the last error and
 * the button that sends it. What is chosen and typed lives in `useNewTicket`, so closing the sheet
 * loses neither. `create` closes the sheet and clears the text only after the service has
 * answered; after a failure the sheet stays open with the text and the error.
 */
import { Text, TextInput, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { Sheet } from '@/core/ui/Sheet';
import { texts } from '@/core/ui/texts';

import { canOpen, TOPICS } from './supportTexts';
import type { NewDriverTicket } from './useDriverSupport';

/**
 * This is both placeholder and accessibility label: the placeholder disappears with the first
 * letter, while the label keeps naming the field.
 */
const HINT = 'Cuéntanos qué ocurre…';

/**
 * `busy` comes from the whole support screen, so the button also shows loading while a chat
 * message is being sent. The button needs ten characters after trimming: ' 123456789 ' has eleven
 * but counts as nine, so it stays disabled. `create` makes the same check again.
 */
export function NewTicketSheet({ busy, ...ticket }: NewDriverTicket) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Sheet
      open={ticket.isOpen}
      eyebrow="NUEVA CONVERSACIÓN"
      title="¿En qué te ayudamos?"
      onClose={ticket.close}
    >
      <View style={styles.topics}>
        {TOPICS.map((topic) => {
          // Compare the keys, not the categories: 'OPERATION' and 'OTHER' both have the category
          // 'OTHER', so both would look chosen.
          const isChosen = topic.key === ticket.topic.key;
          return (
            <Press
              key={topic.key}
              aria-selected={isChosen}
              onPress={() => ticket.setTopic(topic)}
              style={[styles.topic, isChosen && styles.chosen]}
            >
              <Icon name={topic.icon} size={20} color={colors.tealDark} />
              <Text maxFontSizeMultiplier={1.2} style={styles.topicText}>
                {topic.label}
              </Text>
            </Press>
          );
        })}
      </View>
      <TextInput
        multiline
        maxLength={2000}
        accessibilityLabel={HINT}
        placeholder={HINT}
        placeholderTextColor={colors.muted}
        value={ticket.text}
        onChangeText={ticket.setText}
        style={styles.input}
      />
      {!!ticket.error && (
        <Text {...ANNOUNCED_ERROR} style={styles.error}>
          {ticket.error}
        </Text>
      )}
      <Button
        large
        icon="chatbubble-ellipses"
        label="Abrir chat"
        loading={busy}
        disabled={!canOpen(ticket.text)}
        disabledOpacity={0.45}
        onPress={() => void ticket.create()}
      />
    </Sheet>
  );
}

/**
 * Two topics of 47% fit in a row and leave 6% for the gap, while a third wraps; `flexGrow` then
 * fills the row. `chosen` changes colours only, so choosing a topic doesn't move the others.
 */
const sheet = createThemedStyleSheet((c) => ({
  topics: { flexDirection: 'row', flexWrap: 'wrap', gap: 9 },
  topic: {
    flexBasis: '47%',
    flexGrow: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 9,
    minHeight: 54,
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderWidth: 1.5,
    borderRadius: 16,
    borderColor: c.line,
    backgroundColor: c.surfaceAlt,
  },
  chosen: { borderColor: c.lime, backgroundColor: c.softLime },
  topicText: { ...texts.label, flex: 1, color: c.text },
  input: {
    ...texts.body,
    minHeight: 120,
    maxHeight: 220,
    padding: 14,
    borderWidth: 1,
    borderRadius: 16,
    borderColor: c.line,
    fontSize: 15,
    textAlignVertical: 'top',
    color: c.text,
    backgroundColor: c.surfaceAlt,
  },
  error: { ...texts.label, lineHeight: 18, color: c.danger },
}));
