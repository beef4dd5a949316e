import { type ReactNode, use } from 'react';
import { KeyboardAvoidingView, Pressable, StyleSheet, View } from 'react-native';

import { createSideStyleSheet, useSideThemed } from '@/core/theme/side';

import { DIALOG_VEIL, SafeDialogModal } from './SafeDialogModal';
import { SheetWidth } from './sheetWidth';

interface Props {
  open: boolean;
  title: string;
  /** How the sheet appears: it slides up from the bottom, or fades in. */
  arrival: 'slide' | 'fade';
  /** Whether the veil ignores taps, for example while an action runs. */
  busy?: boolean;
  /** A value that changes with the content. New content ignores touches for a moment. */
  news?: unknown;
  onClose: () => void;
  children: ReactNode;
}

/**
 * The base of every sheet: a rounded panel at the bottom of the screen, over a veil that closes it.
 */
export function SheetLayer({ open, title, arrival, busy = false, news, ...content }: Props) {
  const { onClose, children } = content;
  const { styles } = useSideThemed(sheet);
  const maxWidth = use(SheetWidth);
  return (
    <SafeDialogModal
      visible={open}
      transparent
      animationType={arrival}
      contentOwnsInsets
      aria-label={title}
      news={news}
      onRequestClose={onClose}
    >
      <KeyboardAvoidingView behavior="padding" style={styles.layer}>
        {/* This comes before the veil, since browsers focus the first element of a modal. */}
        <View accessibilityViewIsModal style={[styles.page, { maxWidth }]}>
          {children}
        </View>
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

const sheet = createSideStyleSheet((c) => ({
  layer: { flex: 1, alignItems: 'center', justifyContent: 'flex-end' },
  veil: { ...StyleSheet.absoluteFill, backgroundColor: DIALOG_VEIL },
  page: {
    zIndex: 1,
    width: '100%',
    maxHeight: '92%',
    overflow: 'hidden',
    borderTopLeftRadius: 26,
    borderTopRightRadius: 26,
    backgroundColor: c.surface,
  },
}));
