import { useEffect, useLayoutEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';

/** Longer than the pause between two taps of a hurried finger. */
const UNREAD_MS = 700;
const NOTHING = Symbol('nothing');

/**
 * Covers what has just appeared, and takes its first touches. Otherwise, a second tap that was
 * meant for what was there before could answer a question that nobody has read. Keyboards and
 * screen readers aren't affected. It starts again whenever `of` changes.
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

/** How many dialogs and sheets have closed. */
const gone = createStore(() => ({ count: 0 }));

/**
 * Every dialog and sheet reports here whether it is open. This uses a layout effect, so that a
 * quick tap can't come first.
 */
export function useLastMoment(isOpen: boolean) {
  useLayoutEffect(
    () => (isOpen ? () => gone.setState(({ count }) => ({ count: count + 1 })) : undefined),
    [isOpen],
  );
}

/**
 * Blocks touches for a moment after a dialog or sheet has closed, so that a second tap doesn't
 * press what was below. It is above the whole app and also in every sheet, since a dialog may have
 * been open above that sheet.
 */
export function LastMoment() {
  const count = useStore(gone, (state) => state.count);
  const [before] = useState(count);
  return count === before ? null : <FirstMoment of={count} />;
}

const styles = StyleSheet.create({ shield: { ...StyleSheet.absoluteFill, zIndex: 1000 } });
