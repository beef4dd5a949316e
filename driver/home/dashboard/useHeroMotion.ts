import { useEffect, useRef, useState } from 'react';
import { Animated, Easing, PanResponder } from 'react-native';

import { useReduceMotion } from '@/core/ui/useReduceMotion';

const LEAST_MOVE = 5;

/** Lights that fade, a small hop when something begins, and a tilt that follows the finger. */
export function useHeroMotion(online: boolean, working: boolean) {
  const reduceMotion = useReduceMotion();
  const isReduced = useRef(reduceMotion);
  useEffect(() => {
    isReduced.current = reduceMotion;
  });
  const [{ light, hop, tiltX, tiltY, panHandlers }] = useState(() => ({
    light: new Animated.Value(Number(online)),
    hop: new Animated.Value(0),
    ...createTilt(() => isReduced.current),
  }));

  const wasOnline = useRef(online);
  useEffect(() => {
    if (online === wasOnline.current) return;
    wasOnline.current = online;
    run(light, Number(online), isReduced.current ? 0 : 400).start();
    if (online && !isReduced.current) jump(hop, 1, 290, 360);
  }, [light, hop, online]);
  useEffect(() => {
    if (working && !isReduced.current) jump(hop, 0.55, 160, 240);
  }, [hop, working]);

  const along = (value: Animated.Value, from: number | string, to: number | string) =>
    value.interpolate({ inputRange: [-1, 1], outputRange: [from, to] as string[] });
  const transform = [
    { perspective: 850 },
    { translateX: along(tiltX, -10, 10) },
    { translateY: along(tiltY, -4, 4) },
    { rotateY: along(tiltX, '-12deg', '12deg') },
    { rotateX: along(tiltY, '6deg', '-6deg') },
    { rotate: along(tiltX, '-1.5deg', '1.5deg') },
    { translateY: along(hop, 7, -7) },
    { rotate: along(hop, '1deg', '-1deg') },
  ];
  return { light, transform, panHandlers };
}

const run = (value: Animated.Value, toValue: number, duration: number) =>
  Animated.timing(value, {
    toValue,
    duration,
    easing: Easing.out(Easing.cubic),
    useNativeDriver: true,
  });

const jump = (hop: Animated.Value, height: number, upMs: number, downMs: number) =>
  Animated.sequence([run(hop, height, upMs), run(hop, 0, downMs)]).start();

const limited = (share: number) => Math.min(1, Math.max(-1, share));

function createTilt(isReduced: () => boolean) {
  const tiltX = new Animated.Value(0);
  const tiltY = new Animated.Value(0);
  const settle = () => {
    const back = { toValue: 0, speed: 18, bounciness: 3, useNativeDriver: true };
    Animated.parallel([Animated.spring(tiltX, back), Animated.spring(tiltY, back)]).start();
  };
  const { panHandlers } = PanResponder.create({
    onMoveShouldSetPanResponder: (_event, { dx, dy }) =>
      Math.abs(dx) > LEAST_MOVE || Math.abs(dy) > LEAST_MOVE,
    onPanResponderGrant() {
      tiltX.stopAnimation();
      tiltY.stopAnimation();
    },
    onPanResponderMove(_event, { dx, dy }) {
      if (isReduced()) return;
      tiltX.setValue(limited(dx / 120));
      tiltY.setValue(limited(dy / 100));
    },
    onPanResponderRelease: settle,
    onPanResponderTerminate: settle,
  });
  return { tiltX, tiltY, panHandlers };
}
