import { StyleSheet, Text } from 'react-native';

import { useSideColors } from '@/core/theme/side';

import { Icon, type IconName } from './Icon';
import { Press, type PressProps } from './Press';
import { Spinner } from './Spinner';
import { texts } from './texts';

/** Darker than the themes' red, on which white text is hard to read. */
export const DANGER_SURFACE = '#CF3A3A';

interface Props extends Omit<PressProps, 'children'> {
  label: string;
  icon?: IconName;
  /** Relative to the label. */
  iconSide?: 'before' | 'after';
  kind?: 'lime' | 'navy' | 'blue' | 'quiet' | 'danger';
  /** The main action of a page. */
  large?: boolean;
  /** Shows a spinner in place of the label and disables the button. */
  loading?: boolean;
  /** Shows a spinner in place of the icon. The label stays, and the button can still be pressed. */
  waiting?: boolean;
  maxFontSizeMultiplier?: number;
}

/** A button with a label. Use `style` for its place and size. */
export function Button({
  label,
  icon,
  iconSide = 'before',
  kind = 'lime',
  large = false,
  loading = false,
  waiting = false,
  disabled,
  maxFontSizeMultiplier,
  style,
  ...press
}: Props) {
  const colors = useSideColors();
  const { surface, border, ink } = {
    lime: { surface: colors.lime, border: colors.lime, ink: colors.onLime },
    // The border only shows in dark mode, where navy is hard to tell from the card.
    navy: { surface: colors.brandNavy, border: 'rgba(133, 184, 255, 0.28)', ink: colors.white },
    blue: { surface: colors.blue, border: colors.blue, ink: colors.white },
    quiet: { surface: colors.surfaceAlt, border: colors.line, ink: colors.text },
    danger: { surface: DANGER_SURFACE, border: DANGER_SURFACE, ink: colors.white },
  }[kind];
  const picture = waiting ? (
    <Spinner size="small" color={ink} />
  ) : (
    icon && <Icon name={icon} size={large ? 19 : 18} color={ink} />
  );
  return (
    <Press
      accessibilityLabel={label}
      aria-busy={loading}
      {...press}
      disabled={disabled || loading}
      style={[
        styles.button,
        large && styles.large,
        { backgroundColor: surface, borderColor: border },
        style,
      ]}
    >
      {loading ? (
        <Spinner color={ink} />
      ) : (
        <>
          {iconSide === 'before' && picture}
          <Text
            maxFontSizeMultiplier={maxFontSizeMultiplier}
            style={[styles.label, large && styles.largeLabel, { color: ink }]}
          >
            {label}
          </Text>
          {iconSide === 'after' && picture}
        </>
      )}
    </Press>
  );
}

const styles = StyleSheet.create({
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    minHeight: 50,
    paddingHorizontal: 16,
    paddingVertical: 6,
    borderWidth: 1,
    borderRadius: 14,
  },
  large: { minHeight: 56 },
  label: { ...texts.strong, flexShrink: 1, textAlign: 'center' },
  largeLabel: { fontSize: 15 },
});
