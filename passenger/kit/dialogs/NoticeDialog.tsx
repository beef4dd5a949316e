/*
 * Shows one message in a modal with a caption row, a scrollable text and a button to acknowledge
 * it. The modal is visible for as long as it is mounted, so the parent opens it by rendering it
 * and closes it by removing it in response to `onClose`.
 */
import type { ReactNode } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { DIALOG_VEIL, SafeDialogModal } from '@/core/ui/SafeDialogModal';
import { texts } from '@/core/ui/texts';

interface Props {
  /**
   * Drawn at the start of the caption row, at whatever size it brings along.
   */
  picture: ReactNode;
  /** The kind of message, as a caption. */
  label: string;
  /**
   * The close button shows only an icon, so this is the name that screen readers announce.
   */
  closeLabel: string;
  title: string;
  /**
   * Null, undefined and an empty string all leave the paragraph out, and the dialog then shows the
   * title alone.
   */
  text?: string | null;
  /**
   * The veil, the cross, the button below and the close request of the modal all lead here, so the
   * callback can't tell them apart.
   */
  onClose: () => void;
}

/** Shows the full text of a message from the service. */
export function NoticeDialog({ picture, label, closeLabel, title, text, onClose }: Props) {
  const { styles, colors } = useThemed(sheet);
  return (
    <SafeDialogModal
      visible
      transparent
      animationType="fade"
      aria-label={label}
      onRequestClose={onClose}
    >
      <View style={styles.frame}>
        <Pressable accessible={false} tabIndex={-1} onPress={onClose} style={styles.veil} />
        <View style={styles.dialog}>
          <View style={styles.head}>
            {picture}
            <Text style={styles.label}>{label}</Text>
            <Press accessibilityLabel={closeLabel} onPress={onClose} style={styles.close}>
              <Icon name="close" size={22} color={colors.muted} />
            </Press>
          </View>
          <ScrollView style={styles.body} contentContainerStyle={styles.words}>
            <Text accessibilityRole="header" style={styles.title}>
              {title}
            </Text>
            {!!text && <Text style={styles.text}>{text}</Text>}
          </ScrollView>
          <Button kind="blue" label="Entendido" onPress={onClose} />
        </View>
      </View>
    </SafeDialogModal>
  );
}

/**
 * The veil precedes the dialog in the tree and therefore lies beneath it. Only the body shrinks
 * when the dialog reaches 82% of the height, which keeps the caption row and the button in view.
 */
const sheet = createThemedStyleSheet((c) => ({
  frame: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 18 },
  veil: { ...StyleSheet.absoluteFill, backgroundColor: DIALOG_VEIL },
  dialog: {
    width: '100%',
    maxWidth: 440,
    maxHeight: '82%',
    gap: 12,
    padding: 16,
    borderRadius: radius.xl,
    backgroundColor: c.surface,
  },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  label: { flex: 1, ...texts.label, color: c.muted },
  close: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  body: { flexGrow: 0, flexShrink: 1 },
  words: { gap: 8 },
  title: { ...texts.title, lineHeight: 26, color: c.text },
  text: { ...texts.body, fontSize: 15, lineHeight: 22, color: c.text },
}));
