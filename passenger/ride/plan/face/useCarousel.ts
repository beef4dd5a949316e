/*
 * Keeps one animated position, measured in slides, that timer, arrows and swipes all move. Each of
 * them ends in goToBenefit, which sets the index and brings the position to it. During a swipe the
 * position follows the finger directly, and the index changes only on letting go.
 */
import { useEffect, useRef, useState } from 'react';
import { Animated, PanResponder } from 'react-native';

import { useReduceMotion } from '@/core/ui/useReduceMotion';

import { heldSlide, LAST_SLIDE, restingSlide } from './carousel';

const NEXT_MS = 4300;
const CLAIM = 8;

/**
 * Moves the carousel automatically, with its arrows, and by swiping. `step` is the distance between
 * two slides.
 */
export function useCarousel(step: number, isShown: boolean) {
  const [index, setIndex] = useState(0);
  const [position] = useState(() => new Animated.Value(0));
  // A listener copies the running value here, so that a swipe can start from the middle of an
  // animation.
  const reached = useRef(0);
  const isStill = useReduceMotion();

  useEffect(() => {
    const id = position.addListener(({ value }) => {
      reached.current = value;
    });
    return () => position.removeListener(id);
  }, [position]);

  function goToBenefit(next: number) {
    const slide = heldSlide(next);
    setIndex(slide);
    if (isStill) position.setValue(slide);
    else {
      Animated.spring(position, {
        toValue: slide,
        speed: 16,
        bounciness: 5,
        useNativeDriver: true,
      }).start();
    }
  }
  // The pan responder is created once and would otherwise keep the first render's step and
  // function.
  const latest = useRef({ goToBenefit, step });
  latest.current = { goToBenefit, step };

  useEffect(() => {
    // Don't change slides automatically for passengers who have asked for less motion.
    if (!isShown || isStill) return undefined;
    // A change of index restarts the wait, so a slide reached by arrow or swipe also gets its full
    // time.
    const timer = setTimeout(
      () => latest.current.goToBenefit(index === LAST_SLIDE ? 0 : index + 1),
      NEXT_MS,
    );
    return () => clearTimeout(timer);
  }, [index, isShown, isStill]);

  const [pan] = useState(() => {
    let start = 0;
    const rest = (movedBy: number) => latest.current.goToBenefit(restingSlide(start, movedBy));
    return PanResponder.create({
      onStartShouldSetPanResponder: () => false,
      // Mostly vertical moves aren't claimed, which leaves them to a surrounding scroll view.
      onMoveShouldSetPanResponder: (_, { dx, dy }) =>
        Math.abs(dx) > CLAIM && Math.abs(dx) > Math.abs(dy),
      onPanResponderTerminationRequest: () => false,
      onPanResponderGrant: () => {
        position.stopAnimation();
        start = reached.current;
      },
      // With a step of 300, a move of -150 from slide 1 gives 1.5.
      onPanResponderMove: (_, { dx }) =>
        position.setValue(Math.min(LAST_SLIDE, Math.max(0, start - dx / latest.current.step))),
      onPanResponderRelease: (_, { dx }) => rest(dx),
      // An interrupted swipe counts as no movement and settles on the slide nearest its start.
      onPanResponderTerminate: () => rest(0),
    });
  });

  return { index, position, goToBenefit, handlers: pan.panHandlers };
}
