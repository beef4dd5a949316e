/*
 * Draws the raised middle button of the bottom bar. `active` alone decides its icon, caption and
 * accessible name, and the movement comes from the same hook as that of the tabs.
 */
import { Animated, Text } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Icon } from '@/core/ui/Icon';
import { KeltoBrandMark } from '@/core/ui/KeltoBrandMark';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

import { useLift } from './NavItem';

/**
 * The raised button in the middle of the bar, which leads to "Zonas" or to the operation screen.
 */
export function OperateNavButton({ active, onPress }: { active: boolean; onPress: () => void }) {
  const { styles, colors } = useThemed(sheet);
  // A smaller factor than the tabs' 1.11, on a larger shape: 60 grows by 4.2, while a tab's icon
  // of 23 grows by about 2.5.
  const { transform } = useLift(active, 1.07);
  // The accessible name is the longer phrase, which a screen reader uses in place of the short
  // caption.
  return (
    <Press
      accessibilityRole="tab"
      aria-selected={active}
      accessibilityLabel={active ? 'Abrir viaje en curso' : 'Operar con Kelto'}
      onPress={onPress}
      style={styles.slot}
    >
      <Animated.View style={[styles.button, { transform }]}>
        {active ? (
          <Icon name="car-sport" size={31} color={colors.brandNavy} />
        ) : (
          <KeltoBrandMark size={36} color={colors.brandNavy} />
        )}
      </Animated.View>
      <Text maxFontSizeMultiplier={1.2} style={[styles.label, active && styles.activeLabel]}>
        {active ? 'EN CURSO' : 'OPERAR'}
      </Text>
    </Press>
  );
}

/**
 * The button is taken out of the slot's layout and starts 23 above it. Being 60 high, it reaches
 * down to 37 of the slot's 57, which leaves 20 at the bottom for the caption and its padding.
 * Changing one of these sizes can make them overlap.
 */
const sheet = createThemedStyleSheet((c) => ({
  slot: {
    flex: 1,
    maxWidth: 120,
    height: 57,
    zIndex: 30,
    alignItems: 'center',
    justifyContent: 'flex-end',
    paddingBottom: 3,
  },
  button: {
    position: 'absolute',
    top: -23,
    width: 60,
    height: 60,
    borderRadius: 21,
    borderWidth: 5,
    borderColor: c.white,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.lime,
    __keltoFixedColors: true,
  },
  label: { ...texts.label, fontSize: 10, color: c.white },
  activeLabel: { color: c.lime },
}));
