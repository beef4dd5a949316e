import { useMemo } from 'react';

/**
 * The same object as long as it says the same. Screens make points and lists anew with every drawing, and
 * what is drawn from them needn't be.
 */
export function useSame<Value>(value: Value): Value {
  const text = JSON.stringify(value);
  return useMemo(() => (text === undefined ? undefined : JSON.parse(text)), [text]);
}
