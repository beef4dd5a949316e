/*
 * Shows content in a panel at the bottom of a modal, with a dimmed veil behind it. The parent owns
 * the open state: the close button, a tap on the veil and the system's request to close all call
 * the same callback, and the panel stays until the parent passes `open` as false. While something
 * is busy, the button and the veil are disabled, but the system's request still gets through.
 */
import type { ReactNode } from 'react';
import { KeyboardAvoidingView, Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { DIALOG_VEIL, SafeDialogModal } from '@/core/ui/SafeDialogModal';
import { texts } from '@/core/ui/texts';

interface Props {
  open: boolean;
  title: string;
  eyebrow?: string;
  caption?: string;
  /** Something runs: only the phone's own way back still closes it. */
  busy?: boolean;
  /**
   * Must set `open` to false in the parent. It can be called while `busy` is true, through
   * `onRequestClose`, so the caller has to cope with being closed in the middle of its work.
   */
  onClose: () => void;
  children: ReactNode;
}

/** A sheet that comes up from below, over a veil; its content scrolls when it is long. */
export function Sheet({ open, title, busy = false, onClose, ...content }: Props) {
  // `content` holds the eyebrow, the caption and the children, which go on to `Page` untouched.
  // The title is taken out because it also names the modal for screen readers.
  const { styles } = useThemed(sheet);
  return (
    <SafeDialogModal
      visible={open}
      transparent
      animationType="slide"
      contentOwnsInsets
      aria-label={title}
      onRequestClose={onClose}
    >
      <KeyboardAvoidingView behavior="padding" style={styles.layer}>
        {/* Before the veil: browsers focus the first element of a modal. */}
        <Page title={title} busy={busy} onClose={onClose} {...content} />
        <Pressable
          accessible={false}
          tabIndex={-1}
          testID="sheet-veil"
          disabled={busy}
          onPress={onClose}
          style={styles.veil}
        />
      </KeyboardAvoidingView>
    </SafeDialogModal>
  );
}

/**
 * Comes before the veil in the tree, yet has to be painted above it. That is the work of `zIndex`
 * in its style: without it, the veil would cover the page and take its taps.
 */
function Page({ eyebrow, title, caption, busy, onClose, children }: Omit<Props, 'open'>) {
  const { styles, colors } = useThemed(sheet);
  // Added to the 18 points of padding under the content, so an inset of 34 gives 52 and the last
  // item can be scrolled clear of the system's bar.
  const { bottom } = useSafeAreaInsets();
  return (
    <View accessibilityViewIsModal style={styles.page}>
      <View style={styles.handle} />
      <View style={styles.head}>
        <View style={styles.words}>
          {!!eyebrow && <Text style={styles.eyebrow}>{eyebrow}</Text>}
          <Text accessibilityRole="header" style={styles.title}>
            {title}
          </Text>
          {!!caption && <Text style={styles.caption}>{caption}</Text>}
        </View>
        <Press accessibilityLabel="Cerrar" disabled={busy} onPress={onClose} style={styles.close}>
          <Icon name="close" size={21} color={colors.text} />
        </Press>
      </View>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        showsVerticalScrollIndicator={false}
        style={styles.scroll}
        contentContainerStyle={[styles.content, { paddingBottom: 18 + bottom }]}
      >
        {children}
      </ScrollView>
    </View>
  );
}

/**
 * `layer` pushes the page to the bottom edge, and `maxHeight` leaves at least 8 % of the layer to
 * the veil: with a height of 800 the page ends at 736. `scroll` doesn't grow but may shrink, so
 * short content gives a low sheet, while long content scrolls under a heading that stays in place.
 */
const sheet = createThemedStyleSheet((c) => ({
  layer: { flex: 1, alignItems: 'center', justifyContent: 'flex-end' },
  veil: { ...StyleSheet.absoluteFill, backgroundColor: DIALOG_VEIL },
  page: {
    zIndex: 1,
    width: '100%',
    maxWidth: 600,
    maxHeight: '92%',
    paddingHorizontal: 18,
    borderTopLeftRadius: 26,
    borderTopRightRadius: 26,
    backgroundColor: c.surface,
  },
  handle: {
    alignSelf: 'center',
    width: 42,
    height: 5,
    marginTop: 9,
    marginBottom: 10,
    borderRadius: 3,
    backgroundColor: c.line,
  },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12, marginBottom: 14 },
  words: { flex: 1, minWidth: 0, gap: 2 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  title: { ...texts.title, color: c.text },
  caption: { ...texts.body, color: c.muted },
  close: {
    width: 44,
    height: 44,
    borderRadius: 22,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.surfaceAlt,
  },
  scroll: { flexGrow: 0, flexShrink: 1 },
  content: { gap: 12 },
}));
