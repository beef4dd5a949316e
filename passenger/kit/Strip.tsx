import { createContext, useContext, useEffect, useEffectEvent, useRef } from 'react';
import { type LayoutChangeEvent, ScrollView, type ScrollViewProps } from 'react-native';

import { useReduceMotion } from '@/core/ui/useReduceMotion';

const RevealContext = createContext<(x: number, isMove?: boolean) => void>(() => undefined);

interface Props extends ScrollViewProps {
  /** How many pixels before the chosen item stay visible. */
  peek?: number;
}

/**
 * A row of choices that scrolls. It starts at the chosen one and follows each new choice. This way,
 * people whose mouse can't swipe can still reach the next ones.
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

/** Returns the `onLayout` of a choice. The strip scrolls to the choice once it is chosen. */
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
