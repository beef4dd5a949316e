/*
 * Turns the focus of a tab into a transform built from two animated values. They start in the pose
 * of the first render, so a tab that opens focused doesn't move. Later changes first ask whether
 * motion is reduced, then run the caller's animation or set the pose directly.
 */
import { useEffect, useRef, useState } from 'react';
import { Animated } from 'react-native';

import { motion } from '@/device/motion';

interface Pose {
  scale: number;
  lift: number;
}

export interface FocusMotion {
  rest: Pose;
  focus: Pose;
  animate(
    scale: Animated.Value,
    lift: Animated.Value,
    focused: boolean,
  ): Animated.CompositeAnimation;
}

/** Animates a tab's icon when its tab is chosen or left. No animation with reduced motion. */
export function useFocusMotion(focused: boolean, { rest, focus, animate }: FocusMotion) {
  const [scale] = useState(() => new Animated.Value((focused ? focus : rest).scale));
  const [lift] = useState(() => new Animated.Value((focused ? focus : rest).lift));
  const shown = useRef(focused);

  useEffect(() => {
    // The effect also runs when the poses or `animate` are new objects; without this check, that
    // would replay the animation.
    if (shown.current === focused) return;
    shown.current = focused;
    let mounted = true;
    motion.isReduced().then(
      (reduced) => {
        if (mounted && !reduced) {
          animate(scale, lift, focused).start();
          return;
        }
        const pose = focused ? focus : rest;
        scale.setValue(pose.scale);
        lift.setValue(pose.lift);
      },
      () => undefined,
    );
    return () => {
      mounted = false;
    };
  }, [focused, scale, lift, animate, focus, rest]);

  // The lift comes before the scale, so a lift of -3 stays 3 pixels at any scale.
  return { transform: [{ translateY: lift }, { scale }] };
}
