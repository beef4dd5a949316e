import { createContext, type ReactNode, useCallback, useRef } from 'react';
import { ScrollView, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';

type Field = Pick<View, 'measureLayout'>;

export const RevealContext = createContext<(field: Field) => void>(() => undefined);

// Keeps the label above the field visible.
const ABOVE_FIELD = 48;

interface Props {
  children: ReactNode;
  style?: StyleProp<ViewStyle>;
}

/** The scroll view of a form: it scrolls to the first wrong field. `style` is for the content. */
export function FormScroll({ children, style }: Props) {
  const page = useRef<ScrollView>(null);
  const content = useRef<View>(null);
  const reveal = useCallback((field: Field) => {
    if (!content.current) return;
    field.measureLayout(content.current, (_left, top) =>
      page.current?.scrollTo({ y: Math.max(0, top - ABOVE_FIELD), animated: true }),
    );
  }, []);
  return (
    <ScrollView
      ref={page}
      keyboardShouldPersistTaps="handled"
      showsVerticalScrollIndicator={false}
      contentContainerStyle={styles.content}
    >
      <View ref={content} style={[styles.content, style]}>
        <RevealContext.Provider value={reveal}>{children}</RevealContext.Provider>
      </View>
    </ScrollView>
  );
}

const styles = StyleSheet.create({ content: { flexGrow: 1 } });
