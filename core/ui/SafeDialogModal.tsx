import type { ReactNode } from 'react';
import { KeyboardAvoidingView, Modal, type ModalProps, StyleSheet, View } from 'react-native';
import {
  initialWindowMetrics,
  SafeAreaProvider,
  SafeAreaView,
  useSafeAreaInsets,
} from 'react-native-safe-area-context';

import { FirstMoment, LastMoment, useLastMoment } from './FirstMoment';

/** The dark layer between a dialog and the screen below it. */
export const DIALOG_VEIL = 'rgba(3, 22, 36, .58)';

interface Props extends Omit<ModalProps, 'statusBarTranslucent' | 'navigationBarTranslucent'> {
  children: ReactNode;
  /** What a screen reader says when it opens. */
  'aria-label': string;
  /**
   * For a dialog whose question changes in place. After each new value, it ignores touches for a
   * moment.
   */
  news?: unknown;
  /** The content handles the safe area itself. */
  contentOwnsInsets?: boolean;
  /** For a bottom sheet: its colour, also painted behind the navigation bar. */
  bottomSheetSurface?: string;
}

/**
 * The full-screen modal of every dialog and sheet. Its content stays out of the system bars, and
 * above the keyboard.
 */
export function SafeDialogModal({
  children,
  contentOwnsInsets = false,
  bottomSheetSurface,
  news,
  transparent,
  ...modal
}: Props) {
  const isOpen = modal.visible !== false;
  useLastMoment(isOpen);
  return (
    <Modal {...modal} transparent={transparent} statusBarTranslucent navigationBarTranslucent>
      {/* A modal is a separate window and doesn't inherit the page's insets. */}
      <SafeAreaProvider initialMetrics={initialWindowMetrics} style={styles.fill}>
        {contentOwnsInsets ? (
          children
        ) : (
          <SafeAreaView
            edges={bottomSheetSurface ? SHEET_EDGES : ALL_EDGES}
            style={[styles.fill, transparent && styles.tint]}
          >
            <KeyboardAvoidingView behavior="padding" style={styles.content}>
              {children}
            </KeyboardAvoidingView>
            {bottomSheetSurface !== undefined && <SheetEnd color={bottomSheetSurface} />}
          </SafeAreaView>
        )}
        {isOpen && <FirstMoment of={news} />}
        {isOpen && <LastMoment />}
      </SafeAreaProvider>
    </Modal>
  );
}

const SHEET_EDGES = ['top', 'left', 'right'] as const;
const ALL_EDGES = [...SHEET_EDGES, 'bottom'] as const;

function SheetEnd({ color }: { color: string }) {
  const { bottom } = useSafeAreaInsets();
  return <View pointerEvents="none" style={{ height: bottom, backgroundColor: color }} />;
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  tint: { backgroundColor: 'rgba(3,22,36,.16)' },
  content: { flex: 1, minHeight: 0 },
});
