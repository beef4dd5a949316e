import { TextInput, View } from 'react-native';

import { createSideStyleSheet, useSideThemed } from '@/core/theme/side';

import { bordered } from '../bordered';
import { IconButton } from '../IconButton';
import { texts } from '../texts';

interface Props {
  text: string;
  placeholder: string;
  /** Whether a message is being sent. The next one can already be written. */
  busy: boolean;
  onChange: (text: string) => void;
  onSend: () => void;
}

/** The text field and the send button of a conversation. */
export function ChatComposer({ text, placeholder, busy, onChange, onSend }: Props) {
  const { styles, colors } = useSideThemed(sheet);
  return (
    <View style={styles.composer}>
      <TextInput
        multiline
        maxLength={2000}
        accessibilityLabel={placeholder}
        placeholder={placeholder}
        placeholderTextColor={colors.muted}
        value={text}
        onChangeText={onChange}
        style={styles.input}
      />
      <IconButton
        icon="send"
        label="Enviar mensaje"
        size={48}
        color={colors.onLime}
        busy={busy}
        disabled={busy || !text.trim()}
        onPress={onSend}
        style={styles.send}
      />
    </View>
  );
}

const sheet = createSideStyleSheet((c) => ({
  composer: { flexDirection: 'row', alignItems: 'flex-end', gap: 9 },
  input: {
    ...bordered(c),
    ...texts.body,
    flex: 1,
    minWidth: 0,
    minHeight: 48,
    maxHeight: 132,
    paddingHorizontal: 16,
    paddingVertical: 13,
    borderRadius: 24,
    fontSize: 15,
    color: c.text,
  },
  send: { borderRadius: 24, borderColor: c.lime, backgroundColor: c.lime },
}));
