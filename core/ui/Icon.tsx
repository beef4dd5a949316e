import Ionicons from '@expo/vector-icons/Ionicons';
import type { ComponentProps } from 'react';

export type IconName = ComponentProps<typeof Ionicons>['name'];

/** An icon, hidden from screen readers: they would read the icon font's character. */
export function Icon(props: ComponentProps<typeof Ionicons>) {
  return (
    <Ionicons
      accessible={false}
      aria-hidden
      importantForAccessibility="no"
      selectable={false}
      {...props}
    />
  );
}
