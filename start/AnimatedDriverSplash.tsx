import { Image } from 'expo-image';
import { useEffect, useRef, useState } from 'react';
import { Animated, Easing, StyleSheet, useWindowDimensions } from 'react-native';

import { useReduceMotionAnswer } from '@/core/ui/useReduceMotion';
import { splash } from '@/device/splash';

const LOGO = require('@/assets/brand/kelto-logo-light.png');
const LEAST_SHOWN_MS = 720;

interface Props {
  /** Whether the first screen is ready to be shown. */
  appReady: boolean;
  onFinish: () => void;
}

/** Replaces the system's splash screen, and fades out once the first screen is ready. */
export function AnimatedDriverSplash({ appReady, onFinish }: Props) {
  const { width } = useWindowDimensions();
  const reduceMotion = useReduceMotionAnswer();
  const [shownAt, setShownAt] = useState<number | null>(null);
  const [entrance] = useState(() => new Animated.Value(0));
  const [cover] = useState(() => new Animated.Value(1));
  const finish = useRef(onFinish);
  useEffect(() => {
    finish.current = onFinish;
  }, [onFinish]);

  useEffect(() => {
    if (shownAt === null || reduceMotion === null) return;
    if (reduceMotion) {
      entrance.setValue(1);
      return;
    }
    Animated.timing(entrance, {
      toValue: 1,
      duration: 600,
      easing: Easing.bezier(0.22, 0.68, 0.28, 1),
      useNativeDriver: true,
    }).start();
  }, [shownAt, reduceMotion, entrance]);

  useEffect(() => {
    if (!appReady || shownAt === null || reduceMotion === null) return;
    if (reduceMotion) {
      finish.current();
      return;
    }
    const fade = Animated.timing(cover, {
      toValue: 0,
      duration: 260,
      easing: Easing.inOut(Easing.cubic),
      useNativeDriver: true,
    });
    const wait = setTimeout(
      () => fade.start(({ finished }) => finished && finish.current()),
      Math.max(0, shownAt + LEAST_SHOWN_MS - performance.now()),
    );
    return () => {
      clearTimeout(wait);
      fade.stop();
      cover.setValue(1);
    };
  }, [appReady, shownAt, reduceMotion, cover]);

  const still = reduceMotion === true;
  const logoMotion = {
    opacity: entrance.interpolate({ inputRange: [0, 1], outputRange: [0.72, 1] }),
    transform: [
      { translateY: entrance.interpolate({ inputRange: [0, 1], outputRange: [8, 0] }) },
      {
        scale: entrance.interpolate({ inputRange: [0, 0.76, 1], outputRange: [0.88, 1.025, 1] }),
      },
    ],
  };

  return (
    <Animated.View
      style={[styles.cover, { opacity: cover }]}
      onLayout={() => {
        if (shownAt !== null) return;
        setShownAt(performance.now());
        splash.hide();
      }}
    >
      <Animated.View style={still ? undefined : logoMotion}>
        <Image
          source={LOGO}
          accessibilityLabel="Kelto"
          contentFit="contain"
          style={[styles.logo, { width: Math.min(292, width * 0.7) }]}
        />
      </Animated.View>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  cover: {
    ...StyleSheet.absoluteFill,
    zIndex: 1000,
    elevation: 1000,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: '#071E46',
  },
  logo: { height: 80 },
});
