import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { FirstMoment } from '@/core/ui/FirstMoment';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';

import { accents, requestVisual as visual } from '../requestVisual';

interface Props {
  back: () => unknown;
  next: () => unknown;
  label: string;
  busy: boolean;
  disabled: boolean;
  backDisabled?: boolean;
  /** The width that stays free between the buttons, for the raised button of the tab bar. */
  clearance?: number;
  showBack?: boolean;
  accessibilityLabel?: string;
  /** The number of the current step, if the same buttons lead through several. */
  step?: number;
  /** How long the buttons ignore touches after their meaning has changed. */
  restMs?: number;
}

/**
 * The largest text scale. Above it, a word would break in the middle, beside the tab bar's button.
 */
const LARGEST_WORD = 1.2;

/**
 * The back and next buttons at the bottom of each step. After a change, they ignore touches for a
 * moment, so that a second tap doesn't press the next step's button.
 */
export function RideFooter(props: Props) {
  const { styles, colors } = useThemed(sheet);
  const { label, busy, disabled, backDisabled = false, clearance = 0, showBack = true } = props;
  const { step, restMs } = props;
  return (
    <View style={styles.row}>
      {showBack && (
        <Press
          accessibilityLabel="Atrás"
          disabled={backDisabled}
          disabledOpacity={0.5}
          onPress={props.back}
          style={[styles.button, styles.back]}
        >
          <Icon name="arrow-back" size={16} color={colors.text} />
          <Text numberOfLines={1} maxFontSizeMultiplier={LARGEST_WORD} style={styles.backWord}>
            Atrás
          </Text>
        </Press>
      )}
      {clearance > 0 && <View pointerEvents="none" style={{ width: clearance }} />}
      <Press
        accessibilityLabel={props.accessibilityLabel ?? label}
        accessibilityState={{ disabled: busy || disabled, busy }}
        disabled={busy || disabled}
        disabledOpacity={0.5}
        onPress={props.next}
        style={[styles.button, styles.next]}
      >
        {busy ? (
          <Spinner color={accents.navy} />
        ) : (
          <>
            <Text numberOfLines={2} maxFontSizeMultiplier={LARGEST_WORD} style={styles.nextWord}>
              {label}
            </Text>
            <Icon name="arrow-forward" size={16} color={accents.navy} />
          </>
        )}
      </Press>
      <FirstMoment of={`${step} ${label}`} ms={restMs} />
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  button: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    minHeight: visual.actionHeight,
    paddingHorizontal: 8,
    borderRadius: visual.actionRadius,
  },
  back: { borderWidth: 1, borderColor: c.line, backgroundColor: c.surfaceAlt },
  backWord: { fontFamily: fonts.bold, fontSize: visual.action, color: c.text },
  next: { backgroundColor: accents.lime },
  nextWord: {
    flexShrink: 1,
    fontFamily: fonts.black,
    fontSize: visual.action,
    textAlign: 'center',
    ...texts.onLime,
  },
}));
