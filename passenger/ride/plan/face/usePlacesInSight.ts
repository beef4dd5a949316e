import { useRef } from 'react';
import type { LayoutChangeEvent, ScrollView } from 'react-native';

/** The height of two places. */
const ENOUGH = 112;
/** The height of the destination's field and of the shortcuts below it. */
const FIELD = 140;

/**
 * On a small phone, the places found for a typed text are below the part of the page that the
 * keyboard leaves free. This scrolls to them, and keeps the field in sight.
 */
export function usePlacesInSight() {
  const page = useRef<ScrollView>(null);
  const height = useRef(Infinity);
  return {
    page,
    onPageLayout({ nativeEvent }: LayoutChangeEvent) {
      height.current = nativeEvent.layout.height;
    },
    onPlacesLayout({ nativeEvent }: LayoutChangeEvent) {
      const { y } = nativeEvent.layout;
      if (y + ENOUGH > height.current) page.current?.scrollTo({ y: y - FIELD });
    },
  };
}
