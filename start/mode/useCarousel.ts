import { useEffect, useRef, useState } from 'react';
import { Animated, PanResponder } from 'react-native';

const LAST = 1;

interface Options {
  /** The distance from the middle of one slide to the middle of the next. */
  stride: number;
  /** Whether swipes are ignored. */
  isLocked: boolean;
  onSelect: () => void;
}

/**
 * A carousel of two slides. `position` is 0 when the first one is in the middle, and 1 when the
 * second one is.
 */
export function useCarousel({ stride, isLocked, onSelect }: Options) {
  const [selected, setSelected] = useState(0);
  const [isHeld, setIsHeld] = useState(false);
  const [position] = useState(() => new Animated.Value(0));

  function select(index: number) {
    const next = Math.max(0, Math.min(LAST, index));
    setSelected(next);
    onSelect();
    position.stopAnimation();
    Animated.spring(position, {
      toValue: next,
      speed: 17,
      bounciness: 4,
      useNativeDriver: true,
    }).start();
  }

  // The gesture's handlers are created once, so they read the latest values from here.
  const now = useRef({ selected, stride, isLocked, select });
  useEffect(() => {
    now.current = { selected, stride, isLocked, select };
  });
  const [pan] = useState(() => {
    let from = 0;
    const letGo = (index: number) => {
      setIsHeld(false);
      now.current.select(index);
    };
    return PanResponder.create({
      onMoveShouldSetPanResponder: (_event, { dx, dy }) =>
        !now.current.isLocked && Math.abs(dx) > 10 && Math.abs(dx) > 1.25 * Math.abs(dy),
      onPanResponderTerminationRequest: () => false,
      onPanResponderGrant() {
        setIsHeld(true);
        position.stopAnimation();
        from = now.current.selected;
      },
      onPanResponderMove(_event, { dx }) {
        const moved = from - dx / Math.max(1, now.current.stride);
        position.setValue(Math.max(0, Math.min(LAST, moved)));
      },
      onPanResponderRelease(_event, { dx, vx }) {
        const isSwipe = Math.abs(dx) > 48 || Math.abs(vx) > 0.35;
        letGo(isSwipe ? (dx < 0 ? LAST : 0) : from);
      },
      onPanResponderTerminate: () => letGo(from),
    });
  });

  return {
    selected,
    position,
    select,
    /** Whether the slides are being dragged. The end of a drag must not press a button. */
    isHeld,
    panHandlers: pan.panHandlers,
  };
}
