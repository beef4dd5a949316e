import type { ReactNode } from 'react';
import { type StyleProp, Text, View, type ViewStyle } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { useWayBack } from '@/core/tools/useWayBack';
import { IconButton } from '@/core/ui/IconButton';
import { texts } from '@/core/ui/texts';

/** The largest font scales, so that the header leaves room for the page. */
const LARGEST = 1.3;
const LARGEST_TITLE = 1.1;

interface Props {
  title: string;
  eyebrow?: string;
  note?: string;
  /** Called instead of going back to the previous screen. */
  onBack?: () => void;
  disabled?: boolean;
  style?: StyleProp<ViewStyle>;
  /** Shown at the end of the header. */
  children?: ReactNode;
}

/** The header of a page that opens over the driver's home. */
export function PageHeader({ title, eyebrow, note, onBack, disabled, style, children }: Props) {
  const { styles } = useThemed(sheet);
  const goBack = useWayBack('/');
  return (
    <View style={[styles.header, style]}>
      <IconButton icon="arrow-back" label="Volver" disabled={disabled} onPress={onBack ?? goBack} />
      <View style={styles.words}>
        {!!eyebrow && (
          <Text maxFontSizeMultiplier={LARGEST} style={styles.eyebrow}>
            {eyebrow}
          </Text>
        )}
        <Text
          accessibilityRole="header"
          numberOfLines={2}
          maxFontSizeMultiplier={LARGEST_TITLE}
          style={styles.title}
        >
          {title}
        </Text>
        {!!note && (
          <Text numberOfLines={1} maxFontSizeMultiplier={LARGEST} style={styles.note}>
            {note}
          </Text>
        )}
      </View>
      {children}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  header: { flexDirection: 'row', alignItems: 'center', gap: 12, padding: 14, paddingBottom: 10 },
  words: { flex: 1, minWidth: 0 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  title: { ...texts.title, color: c.text },
  note: { ...texts.body, color: c.muted },
}));
