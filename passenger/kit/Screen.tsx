import type { ReactNode, Ref } from 'react';
import {
  KeyboardAvoidingView,
  type LayoutChangeEvent,
  RefreshControl,
  ScrollView,
  View,
} from 'react-native';
import { SafeAreaView, useSafeAreaInsets } from 'react-native-safe-area-context';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';

import { KeltoBackground } from './KeltoBackground';

const WIDEST = 760;

type Scrolling =
  | {
      scroll?: true;
      refreshing?: boolean;
      /** Offers pull-to-refresh. */
      onRefresh?: () => void;
    }
  /** The content scrolls and refreshes by itself, as `RowList` does. */
  | { scroll: false; refreshing?: never; onRefresh?: never };

type Props = Scrolling & {
  children: ReactNode;
  /** The content takes the whole height. */
  fill?: boolean;
  /** Less space around the content. */
  compact?: boolean;
  /** No space under the content. */
  flushBottom?: boolean;
  /** No space beside the content, and no maximum width. */
  edgeToEdge?: boolean;
  /** Keeps the page above the phone's keyboard. Needed if it has a text field. */
  avoidsKeyboard?: boolean;
  onViewportHeight?: (height: number) => void;
  /** Allows the screen to scroll its page. */
  pageRef?: Ref<ScrollView>;
};

/** The frame of a passenger screen. */
export function Screen({
  children,
  scroll = true,
  refreshing = false,
  onRefresh,
  fill = false,
  compact = false,
  flushBottom = false,
  edgeToEdge = false,
  avoidsKeyboard = false,
  onViewportHeight,
  pageRef,
}: Props) {
  const { styles, colors } = useThemed(sheet);
  const insets = useSafeAreaInsets();
  const underContent = flushBottom ? 0 : fill ? (scroll ? 8 : 16) : Math.max(insets.bottom, 8) + 24;

  const column = [
    styles.column,
    compact && styles.compact,
    edgeToEdge && styles.edgeToEdge,
    { paddingBottom: underContent },
  ];
  const content = <View style={(fill || !scroll) && styles.fill}>{children}</View>;

  return (
    // Around everything else, because it measures its place from the top of its parent.
    <KeyboardAvoidingView behavior="padding" enabled={avoidsKeyboard} style={styles.frame}>
      <KeltoBackground />
      <SafeAreaView edges={['top', 'left', 'right']} style={styles.frame}>
        {scroll ? (
          <ScrollView
            ref={pageRef}
            showsVerticalScrollIndicator={false}
            keyboardShouldPersistTaps="handled"
            scrollIndicatorInsets={{ bottom: underContent }}
            contentContainerStyle={[column, !edgeToEdge && styles.narrow, fill && styles.grow]}
            onLayout={({ nativeEvent }: LayoutChangeEvent) =>
              onViewportHeight?.(Math.floor(nativeEvent.layout.height))
            }
            refreshControl={
              onRefresh && (
                <RefreshControl
                  refreshing={refreshing}
                  onRefresh={onRefresh}
                  tintColor={colors.teal}
                  colors={[colors.teal]}
                />
              )
            }
          >
            {content}
          </ScrollView>
        ) : (
          <View style={[column, styles.fill, fill && !edgeToEdge && styles.narrow]}>{content}</View>
        )}
      </SafeAreaView>
    </KeyboardAvoidingView>
  );
}

const sheet = createThemedStyleSheet(() => ({
  frame: { flex: 1 },
  column: { alignSelf: 'center', padding: 16 },
  compact: { paddingHorizontal: 12, paddingTop: 6 },
  edgeToEdge: { alignSelf: 'stretch', paddingHorizontal: 0 },
  narrow: { alignSelf: 'center', width: '100%', maxWidth: WIDEST },
  grow: { flexGrow: 1 },
  fill: { flex: 1, alignSelf: 'stretch' },
}));
