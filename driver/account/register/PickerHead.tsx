import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { CloseButton } from '@/core/ui/CloseButton';
import { LARGEST_FRAME } from '@/core/ui/SearchPicker';
import { texts } from '@/core/ui/texts';

interface Props {
  eyebrow: string;
  title: string;
  text?: string;
  onClose: () => void;
}

export function PickerHead({ eyebrow, title, text, onClose }: Props) {
  const { styles } = useThemed(pickerSheet);
  return (
    <View style={styles.head}>
      <View style={styles.words}>
        <Text maxFontSizeMultiplier={LARGEST_FRAME} style={styles.eyebrow}>
          {eyebrow}
        </Text>
        <Text accessibilityRole="header" maxFontSizeMultiplier={LARGEST_FRAME} style={styles.title}>
          {title}
        </Text>
        {!!text && <Text style={styles.note}>{text}</Text>}
      </View>
      <CloseButton onPress={onClose} />
    </View>
  );
}

/** The styles that the pickers of the application form share. */
export const pickerSheet = createThemedStyleSheet((c) => ({
  head: { flexDirection: 'row', alignItems: 'center', gap: 12, padding: 18, paddingBottom: 12 },
  words: { flex: 1, minWidth: 0, gap: 2 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  title: { ...texts.title, color: c.text },
  note: { ...texts.note, color: c.muted },
  foot: { padding: 18 },
  count: { ...texts.note, marginTop: 10, marginHorizontal: 18, color: c.muted },
  name: { ...texts.body, flex: 1, fontSize: 15, color: c.text },
  strong: { ...texts.strong, fontSize: 15, color: c.text },
  empty: { ...texts.body, padding: 24, fontSize: 14, textAlign: 'center', color: c.muted },
  other: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 56,
    paddingHorizontal: 18,
    paddingVertical: 10,
    borderTopWidth: 1,
    borderTopColor: c.line,
    backgroundColor: c.softBlue,
  },
  otherText: { ...texts.strong, flex: 1, color: c.blue },
}));
