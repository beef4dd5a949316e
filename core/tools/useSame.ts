import { useMemo } from 'react';

/**
 * Returns the same object as long as its content stays the same. Screens create new points and
 * lists at each render, and everything that depends on them would render again.
 */
export function useSame<Value>(value: Value): Value {
  const text = JSON.stringify(value);
  return useMemo(() => (text === undefined ? undefined : JSON.parse(text)), [text]);
}
