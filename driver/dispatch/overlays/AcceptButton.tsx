/*
 * Draws the button that accepts an offer, with a label and a note below it. While `busy` is set, a
 * spinner replaces both texts and presses are disabled, so the parent must clear it for another
 * try.
 */
import { Text } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Press } from '@/core/ui/Press';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';

interface Props {
  /**
   * Also the name given to screen readers, so the button keeps it while the spinner hides the
   * text.
   */
  label: string;
  /** Says what happens after accepting. */
  note: string;
  busy: boolean;
  onPress: () => void;
}

/** Large, because the driver may be at a red light. */
export function AcceptButton({ label, note, busy, onPress }: Props) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Press
      accessibilityLabel={label}
      accessibilityHint={note}
      aria-busy={busy}
      disabled={busy}
      onPress={onPress}
      style={styles.button}
    >
      {busy ? (
        <Spinner color={colors.onLime} />
      ) : (
        <>
          <Text maxFontSizeMultiplier={1.2} style={styles.label}>
            {label}
          </Text>
          <Text maxFontSizeMultiplier={1.2} style={styles.note}>
            {note}
          </Text>
        </>
      )}
    </Press>
  );
}

/**
 * `texts.onLime` is spread last so that its values win over those of the other text styles.
 */
const sheet = createThemedStyleSheet((c) => ({
  button: {
    alignItems: 'center',
    justifyContent: 'center',
    gap: 2,
    minHeight: 64,
    paddingVertical: 10,
    paddingHorizontal: 16,
    borderRadius: 18,
    backgroundColor: c.lime,
  },
  label: { ...texts.section, textAlign: 'center', ...texts.onLime },
  note: { ...texts.note, textAlign: 'center', ...texts.onLime },
}));
