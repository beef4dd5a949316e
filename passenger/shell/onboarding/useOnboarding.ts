/*
 * Runs the guide: it keeps the current page, fades from one to the next, and ends by saving a flag
 * and replacing the screen. goTo and finish share one lock, so a turn and an ending can't overlap.
 * The user may leave during a wait, so focus is checked before a page is set or the route is
 * replaced.
 */
import { useNavigation, useRouter } from 'expo-router';
import { useEffect, useRef, useState } from 'react';
import { Animated, Easing } from 'react-native';

import { passengerDestination } from '@/core/session/accountRules';
import { useAuth } from '@/core/session/AuthProvider';
import { motion } from '@/device/motion';
import { getLocationResult } from '@/passenger/maps/deviceLocation';

import { completeOnboarding } from '../onboardingFlag';
import { PAGES } from './pages';

export function useOnboarding() {
  const { user } = useAuth();
  const router = useRouter();
  const screen = useNavigation();
  const [index, setIndex] = useState(0);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');
  const [opacity] = useState(() => new Animated.Value(1));
  const [offset] = useState(() => new Animated.Value(0));
  /** Set while a page turns or the guide ends; further taps are ignored. */
  const isLocked = useRef(false);

  useEffect(
    () => () => {
      opacity.stopAnimation();
      offset.stopAnimation();
    },
    [opacity, offset],
  );

  const fade = (to: { opacity: number; offset: number }, ms: { opacity: number; offset: number }) =>
    new Promise<boolean>((resolve) => {
      const easing = to.opacity === 1 ? Easing.out(Easing.cubic) : undefined;
      // A stopped animation, as on unmount, still resolves the promise, but with false, and turn
      // then gives up.
      Animated.parallel([
        Animated.timing(opacity, {
          toValue: to.opacity,
          duration: ms.opacity,
          easing,
          useNativeDriver: true,
        }),
        Animated.timing(offset, {
          toValue: to.offset,
          duration: ms.offset,
          easing,
          useNativeDriver: true,
        }),
      ]).start(({ finished }) => resolve(finished));
    });

  async function turn(next: number) {
    // If the setting can't be read, the page turns with the fade.
    const isReduced = await motion.isReduced().catch(() => false);
    if (!screen.isFocused()) return;
    if (isReduced) {
      setIndex(next);
      return;
    }
    const isGone = await fade({ opacity: 0, offset: -6 }, { opacity: 100, offset: 100 });
    if (!screen.isFocused() || !isGone) return;
    setIndex(next);
    // The old page left upwards to -6. While still invisible, the new one is placed 8 below its
    // position, so that it rises into place.
    offset.setValue(8);
    await fade({ opacity: 1, offset: 0 }, { opacity: 180, offset: 200 });
  }

  async function goTo(next: number) {
    if (isLocked.current || !PAGES[next]) return;
    // A ref changes at once, so a second tap before the next render already finds it set.
    isLocked.current = true;
    await turn(next);
    isLocked.current = false;
  }

  async function finish({ withLocation }: { withLocation: boolean }) {
    if (isLocked.current) return;
    isLocked.current = true;
    setBusy(true);
    setError('');
    // Only to ask for the permission; the answer doesn't matter here.
    if (withLocation) await getLocationResult();
    try {
      await completeOnboarding();
      // After a success the lock and busy stay set, so nothing can be pressed while the route
      // changes. The ref is read because user here is still the one from the render of the press.
      if (screen.isFocused()) router.replace(passengerDestination(account.current));
    } catch {
      setError('No se pudo guardar la guía. Intenta nuevamente.');
      setBusy(false);
      isLocked.current = false;
    }
  }

  // The session may be restored while the system asks for the permission.
  const account = useRef(user);
  useEffect(() => {
    account.current = user;
  });

  return { index, busy, error, opacity, offset, goTo, finish };
}
