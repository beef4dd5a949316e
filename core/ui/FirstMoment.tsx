import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';

/** Longer than the pause between two taps of a hurried finger. */
const UNREAD_MS = 700;
const NOTHING = Symbol('nothing');

/**
 * Lies over what has just appeared, and takes its first touches: the second tap of a finger that meant
 * what stood there before must not answer a question that nobody has read. Keyboards and screen readers
 * go past it. A new `of` begins anew.
 */
export function FirstMoment({ of = null, ms = UNREAD_MS }: { of?: unknown; ms?: number }) {
  const [seen, setSeen] = useState<unknown>(NOTHING);

  useEffect(() => {
    const timer = setTimeout(() => setSeen(() => of), ms);
    return () => clearTimeout(timer);
  }, [of, ms]);

  if (seen === of) return null;
  return (
    <View
      testID="first-moment"
      accessible={false}
      aria-hidden
      onStartShouldSetResponder={takeTouch}
      style={styles.shield}
    />
  );
}

const takeTouch = () => true;

/** How many dialogs and sheets have gone from the screen. */
const gone = createStore(() => ({ count: 0 }));

/** Every dialog and sheet tells here whether it is open. */
export function useLastMoment(isOpen: boolean) {
  useEffect(
    () => (isOpen ? () => gone.setState(({ count }) => ({ count: count + 1 })) : undefined),
    [isOpen],
  );
}

/**
 * Above the whole app, and in every sheet, since another dialog may stand above that: what lay below takes
 * no second tap of the finger that closed a dialog or sheet.
 */
export function LastMoment() {
  const count = useStore(gone, (state) => state.count);
  const [before] = useState(count);
  return count === before ? null : <FirstMoment of={count} />;
}

const styles = StyleSheet.create({ shield: { ...StyleSheet.absoluteFill, zIndex: 1000 } });
