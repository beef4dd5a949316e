/*
 * Draws an ordinary tab of the bottom bar and provides the lift animation that the middle button
 * shares. An active tab gets a filled icon, the lime colour and the lift.
 */
import { Animated, Text } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { useFollow } from '@/core/tools/useFollow';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

/**
 * Shared through `useLift`, so the tabs and the middle button use the same timing.
 */
const LIFT_MS = 70;

interface Props {
  /**
   * Each name must also exist with "-outline" added, because an inactive tab shows that icon.
   */
  icon: 'home' | 'cash' | 'stats-chart' | 'person';
  label: string;
  active: boolean;
  onPress: () => void;
}

export function NavItem({ icon, label, active, onPress }: Props) {
  const { styles, colors } = useThemed(sheet);
  // Applied to the icon alone, so the label stays still.
  const { transform } = useLift(active, 1.11);
  const color = active ? colors.lime : colors.white;
  return (
    <Press
      accessibilityRole="tab"
      aria-selected={active}
      pressedOpacity={0.72}
      pressedScale={1}
      onPress={onPress}
      style={styles.item}
    >
      <Animated.View style={{ transform }}>
        <Icon name={active ? icon : `${icon}-outline`} size={23} color={color} />
      </Animated.View>
      <Text numberOfLines={1} maxFontSizeMultiplier={1.2} style={[styles.label, { color }]}>
        {label}
      </Text>
    </Press>
  );
}

/** The active item is a little higher and larger. */
export function useLift(active: boolean, largest: number) {
  // The value runs from 0 when inactive to 1 when active. Halfway, with a `largest` of 1.11, the
  // icon is 1 higher and 1.055 times its size.
  const lift = useFollow(active, LIFT_MS);
  const translateY = lift.interpolate({ inputRange: [0, 1], outputRange: [0, -2] });
  const scale = lift.interpolate({ inputRange: [0, 1], outputRange: [1, largest] });
  // The shift comes before the scale and so isn't multiplied by it: the rise is 2 for any
  // `largest`.
  return { transform: [{ translateY }, { scale }] };
}

const sheet = createThemedStyleSheet(() => ({
  item: {
    flex: 1,
    maxWidth: 120,
    height: 57,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 3,
  },
  label: { ...texts.label, fontSize: 10 },
}));
