import Ionicons from '@expo/vector-icons/Ionicons';
import type { ComponentProps } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';

export type IconName = ComponentProps<typeof Ionicons>['name'];

const font = createStore(() => ({ isLate: false }));

/**
 * Begins with the icons' font before the first of them is drawn. A browser may wait longer for it than the
 * icons do: they would stay empty for good. Made anew they leave it to the browser, which draws them once
 * the font is there.
 */
export const loadIconFont = () =>
  void Ionicons.loadFont().catch(() => font.setState({ isLate: true }));

/** An icon, hidden from screen readers: they would read the icon font's character. */
export function Icon(props: ComponentProps<typeof Ionicons>) {
  const isLate = useStore(font, (state) => state.isLate);
  return (
    <Ionicons
      key={Number(isLate)}
      accessible={false}
      aria-hidden
      importantForAccessibility="no"
      selectable={false}
      {...props}
    />
  );
}
