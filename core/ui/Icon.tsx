import createIconSet from '@expo/vector-icons/createIconSet';
import type { ComponentProps } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';

import glyphs from '@/assets/fonts/icons.json';

/** The icons that the app draws. After adding one, run `node scripts/render-fonts.mjs`. */
export type IconName = keyof typeof glyphs;

const Glyph = createIconSet(glyphs, 'kelto-icons', require('@/assets/fonts/icons.ttf'));

const font = createStore(() => ({ isLate: false }));

/**
 * Loads the icon font before the first icon is drawn. On a slow connection, the library stops
 * waiting for it, and the icons would stay empty. So they are remounted then, and the browser draws
 * them as soon as the font has arrived.
 */
export const loadIconFont = () =>
  void Glyph.loadFont().catch(() => font.setState({ isLate: true }));

/** Hides an icon from screen readers, which would read out the font's character. */
export const UNHEARD = {
  accessible: false,
  'aria-hidden': true,
  importantForAccessibility: 'no',
  selectable: false,
} as const;

export function Icon(props: ComponentProps<typeof Glyph>) {
  const isLate = useStore(font, (state) => state.isLate);
  return <Glyph key={Number(isLate)} {...UNHEARD} {...props} />;
}
