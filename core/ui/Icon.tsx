import Ionicons from '@expo/vector-icons/Ionicons';
import type { ComponentProps } from 'react';

export type IconName = ComponentProps<typeof Ionicons>['name'];

/** A picture beside words: a screen reader would read the letter that the icon font draws it with. */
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
