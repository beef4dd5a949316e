import { useMemo } from 'react';

/**
 * The same object as long as its content stays the same. Screens make new points and lists each time they are
 * drawn, and what depends on them would be drawn again without need.
 */
export function useSame<Value>(value: Value): Value {
  const text = JSON.stringify(value);
  return useMemo(() => (text === undefined ? undefined : JSON.parse(text)), [text]);
}
