import { Animated, Easing, Pressable, type Role, Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, shadow, useThemed } from '@/core/theme/passengerTheme';
import { KeltoBrandMark } from '@/core/ui/KeltoBrandMark';

import { useKeltoSpotlight } from '../tour/KeltoSpotlightProvider';
import { type FocusMotion, useFocusMotion } from './focusMotion';

const spring = (value: Animated.Value, toValue: number, config: object) =>
  Animated.spring(value, { toValue, useNativeDriver: true, ...config });

const MOTION: FocusMotion = {
  rest: { scale: 1, lift: 0 },
  focus: { scale: 1.05, lift: 0 },
  // A short hop when it is chosen.
  animate: (scale, lift, selected) =>
    Animated.parallel([
      spring(scale, selected ? 1.08 : 1, { damping: 14, stiffness: 250, mass: 0.6 }),
      Animated.sequence([
        Animated.timing(lift, {
          toValue: selected ? -3 : 0,
          duration: 130,
          easing: Easing.out(Easing.quad),
          useNativeDriver: true,
        }),
        spring(lift, 0, { damping: 16, stiffness: 240 }),
      ]),
    ]),
};

/** The largest font scale at which the labels fit into the bar. */
export const LARGEST_TAB_LABEL = 1.4;

interface Props {
  /** The role that the bar's other buttons have. */
  role?: Role;
  selected: boolean;
  onPress?: () => void;
  onLongPress?: () => void;
}

/** The raised button in the middle of the bar. */
export function TravelTabButton({ role, selected, onPress, onLongPress }: Props) {
  const { styles } = useThemed(sheet);
  const { active, travelRef, refresh } = useKeltoSpotlight();
  const markMotion = useFocusMotion(selected, MOTION);
  return (
    <View pointerEvents="box-none" style={styles.slot}>
      <Pressable
        ref={travelRef}
        role={role}
        accessibilityLabel="Viajar con Kelto"
        aria-selected={selected}
        pressRetentionOffset={0}
        // Ignore taps during the guided tour.
        onPress={active ? undefined : onPress}
        onLongPress={onLongPress}
        onLayout={refresh}
        style={styles.button}
      >
        <View style={styles.circle}>
          <Animated.View style={markMotion}>
            <KeltoBrandMark size={35} color="#071E46" />
          </Animated.View>
        </View>
        <Text
          maxFontSizeMultiplier={LARGEST_TAB_LABEL}
          style={[styles.label, selected && styles.selected]}
        >
          VIAJAR
        </Text>
      </Pressable>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  // The button sticks out 25 pixels above the bar, whose content starts 4 pixels below its edge.
  slot: { flex: 1, top: -29, zIndex: 30, alignItems: 'center' },
  button: { width: 62, alignItems: 'center', gap: 2 },
  circle: {
    ...shadow,
    width: 62,
    height: 62,
    borderRadius: 22,
    borderWidth: 5,
    borderColor: c.white,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.lime,
    // The ring stays white over the navy bar in both themes.
    __keltoFixedColors: true,
  },
  label: { fontFamily: fonts.black, fontSize: 8, letterSpacing: 0.55, color: c.white },
  selected: { color: c.lime },
}));
