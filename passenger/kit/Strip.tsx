import { createContext, useContext, useEffect, useEffectEvent, useRef } from 'react';
import { type LayoutChangeEvent, ScrollView, type ScrollViewProps } from 'react-native';

import { useReduceMotion } from '@/core/ui/useReduceMotion';

const RevealContext = createContext<(x: number, isMove?: boolean) => void>(() => undefined);

interface Props extends ScrollViewProps {
  /** How many pixels before the chosen one stay in sight. */
  peek?: number;
}

/**
 * Choices in a row that goes on beyond the edge. It begins where the chosen one is, and follows the
 * choice: with a mouse that can't swipe, this is how the next ones come into sight.
 */
export function Strip({ children, peek = 40, ...scroll }: Props) {
  const strip = useRef<ScrollView>(null);
  const reduceMotion = useReduceMotion();
  return (
    <ScrollView
      ref={strip}
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      {...scroll}
    >
      <RevealContext.Provider
        value={(x, isMove = false) =>
          strip.current?.scrollTo({
            x: Math.max(0, x - peek),
            animated: isMove && !reduceMotion,
          })
        }
      >
        {children}
      </RevealContext.Provider>
    </ScrollView>
  );
}

/** Returns the `onLayout` of a choice, which is brought into sight when it is chosen. */
export function useInSight(isChosen: boolean) {
  const reveal = useContext(RevealContext);
  const place = useRef<number | null>(null);
  const follow = useEffectEvent(() => {
    if (place.current !== null) reveal(place.current, true);
  });
  useEffect(() => {
    if (isChosen) follow();
  }, [isChosen]);
  return ({ nativeEvent }: LayoutChangeEvent) => {
    place.current = nativeEvent.layout.x;
    if (isChosen) reveal(place.current);
  };
}
