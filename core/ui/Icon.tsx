import createIconSet from '@expo/vector-icons/createIconSet';
import type { ComponentProps } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';

import glyphs from '@/assets/fonts/icons.json';

/** Those that the app draws. A new one comes in with `node scripts/render-fonts.mjs`. */
export type IconName = keyof typeof glyphs;

const Glyph = createIconSet(glyphs, 'kelto-icons', require('@/assets/fonts/icons.ttf'));

const font = createStore(() => ({ isLate: false }));

/**
 * Begins with the icons' font before the first of them is drawn. A browser may wait longer for it than the
 * icons do: they would stay empty for good. Made anew they leave it to the browser, which draws them once
 * the font is there.
 */
export const loadIconFont = () =>
  void Glyph.loadFont().catch(() => font.setState({ isLate: true }));

/** Screen readers would read the icon font's character. */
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
