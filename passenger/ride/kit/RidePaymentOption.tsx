/*
 * Draws one payment method as a radio option, with an icon tile, a title, an explanation and,
 * where given, a price and a badge. It keeps no state: the parent says whether it is selected and
 * must change that in `onPress`. The selection shows in the border, the background and the mark at
 * the end, and is also reported to screen readers.
 */
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';

import { requestVisual as visual } from '../requestVisual';

/**
 * The texts arrive ready to show; nothing here formats or calculates a price.
 */
interface Props {
  selected: boolean;
  icon: IconName;
  title: string;
  /**
   * Always drawn, and read out after the amount as part of the option's value.
   */
  subtitle: string;
  /**
   * Left out of the row if missing or empty. With "10" and the subtitle "Efectivo", a screen
   * reader gets "10. Efectivo"; without an amount it gets just "Efectivo", with no stray
   * separator.
   */
  amount?: string;
  disabled?: boolean;
  /**
   * Runs on a press even if the option is already selected, but not while it is disabled.
   */
  onPress: () => void;
  /** Reduces the option's height, for a page that shows the whole request. */
  compact?: boolean;
  /**
   * Adds the badge below the subtitle. It changes neither the selection nor the order of the
   * options.
   */
  recommended?: boolean;
}

/** A payment method, and what the ride would cost with it. */
export function RidePaymentOption(props: Props) {
  const { styles, colors } = useThemed(sheet);
  // `disabled` gets a default because it is passed on as a boolean to the accessibility state.
  // `compact` and `recommended` only switch styles and content, so undefined works as false.
  const { selected, icon, title, subtitle, amount, disabled = false, compact, recommended } = props;
  return (
    <Press
      accessibilityRole="radio"
      accessibilityLabel={title}
      accessibilityValue={{ text: [amount, subtitle].filter(Boolean).join('. ') }}
      aria-checked={selected}
      accessibilityState={{ selected, disabled }}
      disabled={disabled}
      disabledOpacity={0.42}
      onPress={props.onPress}
      style={[styles.option, compact && styles.compact, selected && styles.chosen]}
    >
      <View style={[styles.tile, compact && styles.smallTile]}>
        <Icon name={icon} size={compact ? 16 : 19} color={colors.navy} />
      </View>
      <View style={styles.words}>
        <View style={styles.line}>
          <Text style={styles.title}>{title}</Text>
          {!!amount && <Text style={styles.amount}>{amount}</Text>}
        </View>
        <Text style={styles.subtitle}>{subtitle}</Text>
        {recommended && (
          <View style={styles.badge}>
            <Text style={styles.badgeWord}>Recomendado</Text>
          </View>
        )}
      </View>
      <Icon
        name={selected ? 'checkmark-circle' : 'ellipse-outline'}
        size={19}
        color={selected ? colors.blueText : colors.muted}
      />
    </Press>
  );
}

/**
 * `compact` comes after `option` in the style list, so its height and padding win; the tile
 * shrinks from 34 to 28 with it, while the text keeps its size. In `line`, the automatic left
 * margin pushes the amount to the right edge, also once it has wrapped below the title. The badge
 * uses fixed colours instead of the palette `c`, so its dark green text keeps its contrast with
 * the light green behind it.
 */
const sheet = createThemedStyleSheet((c) => ({
  option: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 9,
    minHeight: visual.optionHeight,
    paddingHorizontal: 9,
    paddingVertical: 7,
    borderWidth: 1,
    borderRadius: visual.optionRadius,
    borderColor: c.line,
    backgroundColor: c.surfaceAlt,
  },
  compact: { minHeight: 45, paddingVertical: 4 },
  chosen: { borderColor: c.blueText, backgroundColor: c.infoSoft },
  tile: {
    width: 34,
    height: 34,
    borderRadius: 10,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.surface,
  },
  smallTile: { width: 28, height: 28, borderRadius: 8 },
  words: { flex: 1, minWidth: 0, gap: 1 },
  // If large text leaves no room for the amount beside it, the amount moves below and isn't cut
  // off.
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 8 },
  title: {
    flexShrink: 1,
    fontFamily: fonts.bold,
    fontSize: 12.5,
    lineHeight: 16,
    color: c.text,
  },
  amount: {
    marginLeft: 'auto',
    textAlign: 'right',
    fontFamily: fonts.black,
    fontSize: 12.5,
    color: c.text,
  },
  subtitle: {
    fontFamily: fonts.medium,
    fontSize: visual.secondary,
    lineHeight: visual.secondaryLine,
    color: c.muted,
  },
  badge: {
    alignSelf: 'flex-start',
    marginTop: 2,
    paddingHorizontal: 6,
    paddingVertical: 1,
    borderRadius: 6,
    backgroundColor: '#E2F7D0',
    __keltoFixedColors: true,
  },
  badgeWord: {
    fontFamily: fonts.bold,
    fontSize: 9.5,
    color: '#2F6B12',
    __keltoFixedColors: true,
  },
}));
