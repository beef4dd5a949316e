import { useEffect, useLayoutEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';

/** Longer than the pause between two taps of a hurried finger. */
const UNREAD_MS = 700;
const NOTHING = Symbol('nothing');

/**
 * Lies over what has just appeared and takes its first touches: a second tap that was meant for what stood
 * there before must not answer a question that nobody has read. Keyboards and screen readers aren't held up.
 * It begins anew whenever `of` changes.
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

/** Every dialog and sheet tells here whether it is open: at once, or a quick tap would get in between. */
export function useLastMoment(isOpen: boolean) {
  useLayoutEffect(
    () => (isOpen ? () => gone.setState(({ count }) => ({ count: count + 1 })) : undefined),
    [isOpen],
  );
}

/**
 * When a dialog or sheet has closed, what lay below it takes no touch for a moment: it would get the second
 * tap of the finger that closed it. It stands above the whole app and in every sheet, since a dialog may have
 * lain above that.
 */
export function LastMoment() {
  const count = useStore(gone, (state) => state.count);
  const [before] = useState(count);
  return count === before ? null : <FirstMoment of={count} />;
}

const styles = StyleSheet.create({ shield: { ...StyleSheet.absoluteFill, zIndex: 1000 } });
