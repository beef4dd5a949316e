import { useEffect, useRef, useState } from 'react';
import type { LayoutChangeEvent, ScrollView } from 'react-native';

import { keyboard } from '@/device/keyboard';

import { type Lane, revealOffset } from './fieldReveal';

export type Field = 'credential' | 'password';

const SETTLED_MS = 90;
// Moving from one field to the next leaves none focused for a moment.
const LEFT_MS = 400;

/**
 * While somebody types, the form hides what isn't needed (`isCompact`) and scrolls the focused
 * field above the keyboard, again after each layout change.
 */
export function useFieldReveal() {
  const [isCompact, setIsCompact] = useState(false);
  const [isKeyboardUp, setIsKeyboardUp] = useState(false);
  const [focused, setFocused] = useState<Field | null>(null);
  const [isPressed, setIsPressed] = useState(false);

  const scrollView = useRef<ScrollView>(null);
  const scrolled = useRef(0);
  const [viewHeight, setViewHeight] = useState(0);
  const [contentHeight, setContentHeight] = useState(0);
  const [cardTop, setCardTop] = useState(0);
  const [fields, setFields] = useState<Partial<Record<Field, Lane>>>({});

  useEffect(() => {
    const follow = (isUp: boolean) => () => {
      setIsKeyboardUp(isUp);
      setIsCompact(isUp);
    };
    const stops = [keyboard.onShown(follow(true)), keyboard.onHidden(follow(false))];
    return () => stops.forEach((stop) => stop());
  }, []);

  // With a hardware keyboard there is no "keyboard hidden" event.
  const hasLeft = isCompact && !focused && !isKeyboardUp && !isPressed;
  useEffect(() => {
    if (!hasLeft) return;
    const timer = setTimeout(() => setIsCompact(false), LEFT_MS);
    return () => clearTimeout(timer);
  }, [hasLeft]);

  const field = isCompact && focused ? fields[focused] : undefined;
  useEffect(() => {
    if (!field || viewHeight <= 0) return;
    const timer = setTimeout(() => {
      const y = revealOffset(
        { top: cardTop + field.top, height: field.height },
        { top: scrolled.current, height: viewHeight },
      );
      if (y !== null) scrollView.current?.scrollTo({ y, animated: true });
    }, SETTLED_MS);
    return () => clearTimeout(timer);
  }, [field, cardTop, viewHeight, contentHeight]);

  return {
    isCompact,
    focused,
    scrollViewProps: {
      ref: scrollView,
      scrollEventThrottle: 32,
      onLayout: ({ nativeEvent }: LayoutChangeEvent) => setViewHeight(nativeEvent.layout.height),
      onContentSizeChange: (_width: number, height: number) => setContentHeight(height),
      onScroll({ nativeEvent }: { nativeEvent: { contentOffset: { y: number } } }) {
        scrolled.current = nativeEvent.contentOffset.y;
      },
    },
    /** The props for the form's buttons. The layout doesn't change while one is pressed. */
    pressProps: {
      onPressIn: () => setIsPressed(true),
      onPressOut: () => setIsPressed(false),
    },
    /** Shows what is below the fields. */
    scrollToEnd: () => scrollView.current?.scrollToEnd(),
    onCardLayout: ({ nativeEvent }: LayoutChangeEvent) => setCardTop(nativeEvent.layout.y),
    onFieldLayout: (name: Field, { nativeEvent: { layout } }: LayoutChangeEvent) =>
      setFields((all) => ({ ...all, [name]: { top: layout.y, height: layout.height } })),
    onFocus(name: Field) {
      setFocused(name);
      setIsCompact(true);
    },
    onBlur: (name: Field) => setFocused((current) => (current === name ? null : current)),
  };
}
