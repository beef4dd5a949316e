/*
 * Draws the row of controls for a carousel of exactly two cards: an arrow at each side, with two
 * dots and a hint between them. It keeps no state: each press reports the wanted index through
 * `select`, and the row changes when the parent passes a new `selected`.
 */
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';

interface Props {
  /**
   * 0 is the passenger card and 1 the driver card. A third card would need another dot and a new
   * limit for the right arrow.
   */
  selected: number;
  /** Whether a mode is being entered. This disables the arrows, but not the dots. */
  isBusy: boolean;
  /**
   * Gets the target index, not a step. The arrows stay within 0 and 1 because each is disabled at
   * its own end: at 0 only the right one works, and it asks for 1.
   */
  select: (index: number) => void;
}

/** Buttons that do the same as a swipe, also for keyboards and screen readers. */
export function CarouselControls({ selected, isBusy, select }: Props) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View style={styles.row}>
      <Arrow
        label="Modo anterior"
        icon="chevron-back"
        disabled={selected === 0 || isBusy}
        onPress={() => select(selected - 1)}
      />
      <View style={styles.middle}>
        <View accessibilityRole="tablist" style={styles.dots}>
          <Dot label="Ver modo pasajero" isOn={selected === 0} onPress={() => select(0)} />
          <Dot label="Ver modo conductor" isOn={selected === 1} onPress={() => select(1)} />
        </View>
        <View style={styles.hint}>
          <Icon name="swap-horizontal" size={14} color={colors.muted} />
          <Text maxFontSizeMultiplier={1.3} style={styles.hintText}>
            Desliza para explorar
          </Text>
        </View>
      </View>
      <Arrow
        label="Siguiente modo"
        icon="chevron-forward"
        disabled={selected === 1 || isBusy}
        onPress={() => select(selected + 1)}
      />
    </View>
  );
}

interface ArrowProps {
  label: string;
  icon: 'chevron-back' | 'chevron-forward';
  disabled: boolean;
  onPress: () => void;
}

function Arrow({ label, icon, disabled, onPress }: ArrowProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Press
      accessibilityLabel={label}
      disabled={disabled}
      disabledOpacity={0.28}
      onPress={onPress}
      style={styles.arrow}
    >
      <Icon name={icon} size={20} color={colors.text} />
    </Press>
  );
}

/**
 * The touch area is extended only upwards, since the hint lies directly below. With a height of 24
 * and 10 more on top, a finger has 34 to hit.
 */
function Dot({ label, isOn, onPress }: { label: string; isOn: boolean; onPress: () => void }) {
  const { styles } = useThemed(sheet);
  return (
    <Press
      accessibilityRole="tab"
      accessibilityLabel={label}
      aria-selected={isOn}
      hitSlop={{ top: 10 }}
      onPress={onPress}
      style={styles.dotTarget}
    >
      <View style={[styles.dot, isOn && styles.dotOn]} />
    </Press>
  );
}

/**
 * A dot grows from 9 to 28 when it is chosen, but its target is at least 36 wide in both states,
 * so the neighbouring dot doesn't move. The row is as high as the arrows, 44.
 */
const sheet = createThemedStyleSheet((colors) => ({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    height: 44,
  },
  middle: { alignItems: 'center' },
  dots: { flexDirection: 'row', alignItems: 'center' },
  dotTarget: { alignItems: 'center', justifyContent: 'center', minWidth: 36, height: 24 },
  dot: { width: 9, height: 9, borderRadius: 5, backgroundColor: '#8FA4BB' },
  dotOn: { width: 28, backgroundColor: '#B6F000' },
  hint: { flexDirection: 'row', alignItems: 'center', gap: 5 },
  hintText: { fontFamily: fonts.medium, fontSize: 11.5, color: colors.muted },
  arrow: {
    ...bordered(colors),
    alignItems: 'center',
    justifyContent: 'center',
    width: 44,
    height: 44,
    borderRadius: 22,
  },
}));
