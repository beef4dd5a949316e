import { useEffect, useState } from 'react';
import { Animated } from 'react-native';

/** An opacity that pulses for as long as the loader is on the screen. */
export function usePulse(legMs: number): Animated.Value {
  const [pulse] = useState(() => new Animated.Value(0.42));
  useEffect(() => {
    const leg = (toValue: number) =>
      Animated.timing(pulse, { toValue, duration: legMs, useNativeDriver: true });
    const loop = Animated.loop(Animated.sequence([leg(0.9), leg(0.42)]));
    loop.start();
    return () => loop.stop();
  }, [pulse, legMs]);
  return pulse;
}
