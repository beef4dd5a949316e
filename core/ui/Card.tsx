import { StyleSheet, View, type ViewProps } from 'react-native';

import { useSideColors } from '@/core/theme/side';

import { bordered } from './bordered';

/** A surface with a border. */
export function Card({ style, ...view }: ViewProps) {
  return <View {...view} style={[styles.card, bordered(useSideColors()), style]} />;
}

const styles = StyleSheet.create({
  card: { padding: 16, borderRadius: 16 },
});
