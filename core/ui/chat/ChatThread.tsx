import { type ReactNode, useRef } from 'react';
import { ScrollView, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';

interface Props {
  children: ReactNode;
  /** Extra style for the content of the scroll view. */
  style?: StyleProp<ViewStyle>;
}

/** The messages of a conversation, scrolled to the newest one. */
export function ChatThread({ children, style }: Props) {
  const thread = useRef<ScrollView>(null);
  const isDrawn = useRef(false);

  function showNewest() {
    thread.current?.scrollToEnd({ animated: isDrawn.current });
    isDrawn.current = true;
  }
  return (
    <ScrollView
      ref={thread}
      // Scroll again when the keyboard opens: it takes half of the height, and would hide the
      // newest message.
      onLayout={showNewest}
      onContentSizeChange={showNewest}
      keyboardShouldPersistTaps="handled"
      style={styles.thread}
      contentContainerStyle={[styles.content, style]}
    >
      {children}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  thread: { flex: 1, minWidth: 0 },
  content: { flexGrow: 1, gap: 8, paddingVertical: 12 },
});
