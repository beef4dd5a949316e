import { useIsFocused } from 'expo-router';
import { useEffect, useState } from 'react';
import { Animated, Easing } from 'react-native';

import { useColors } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';
import { useReduceMotion } from '@/core/ui/useReduceMotion';

interface Props {
  size: number;
  isLocating: boolean;
}

/**
 * The icon of the home's buttons that locate the passenger. While that takes, it is a turning
 * hourglass.
 */
export function LocateIcon({ size, isLocating }: Props) {
  const colors = useColors();
  const turn = useTurns(useIsFocused() && isLocating);
  const rotate = turn.interpolate({ inputRange: [0, 2], outputRange: ['0deg', '360deg'] });
  return (
    <Animated.View style={{ transform: [{ rotate }] }}>
      <Icon
        name={isLocating ? 'hourglass-outline' : 'locate'}
        size={size}
        color={colors.blueText}
      />
    </Animated.View>
  );
}

const [REST_MS, TURN_MS] = [440, 360];

/** Half turns with a pause before each, like an hourglass that is turned over. */
function useTurns(isTurning: boolean): Animated.Value {
  const [turn] = useState(() => new Animated.Value(0));
  const isStill = useReduceMotion();
  useEffect(() => {
    if (!isTurning || isStill) return undefined;
    const over = (toValue: number) =>
      Animated.timing(turn, {
        toValue,
        delay: REST_MS,
        duration: TURN_MS,
        easing: Easing.inOut(Easing.cubic),
        useNativeDriver: true,
      });
    const loop = Animated.loop(Animated.sequence([over(1), over(2)]));
    loop.start();
    return () => {
      loop.stop();
      turn.setValue(0);
    };
  }, [turn, isTurning, isStill]);
  return turn;
}
