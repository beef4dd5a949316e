import { StyleSheet, View, type ViewProps } from 'react-native';

import { useSideColors } from '@/core/theme/side';

/** A surface with a border. */
export function Card({ style, ...view }: ViewProps) {
  const { surface, line } = useSideColors();
  return (
    <View {...view} style={[styles.card, { backgroundColor: surface, borderColor: line }, style]} />
  );
}

const styles = StyleSheet.create({
  card: { padding: 16, borderWidth: 1, borderRadius: 16 },
});
