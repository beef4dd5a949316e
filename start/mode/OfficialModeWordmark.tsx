import { Image as CachingImage } from 'expo-image';
import { useEffect, useState } from 'react';
import { Image, StyleSheet } from 'react-native';

import { packageImage } from '@/device/package-image';

const PICTURES = {
  light: require('@/assets/kelto/kelto-wordmark-mode.png'),
  dark: require('@/assets/kelto/kelto-wordmark-mode-dark.png'),
};
const LONGEST_WAIT_MS = 1800;

/**
 * How the wordmark is drawn: 0 from the app's package, 1 by the caching image view, 2 by the plain
 * one as a last resort.
 */
type Stage = 0 | 1 | 2;

/**
 * Shows the wordmark. Some phones neither load a picture nor report a failure, so the next source
 * is tried after a while.
 */
export function OfficialModeWordmark({ dark }: { dark: boolean }) {
  const native = packageImage.source(`kelto_wordmark_mode_${dark ? 'dark' : 'light'}_native`);
  const [stage, setStage] = useState<Stage>(native ? 0 : 1);
  const [isLoaded, setIsLoaded] = useState(false);
  const isWaiting = !isLoaded && stage < 2;

  useEffect(() => {
    if (!isWaiting) return;
    const timer = setTimeout(() => leave(stage), LONGEST_WAIT_MS);
    return () => clearTimeout(timer);
  }, [isWaiting, stage]);

  // Ignore a late failure of an earlier source.
  const leave = (left: Stage) =>
    setStage((current) => (current === left && left < 2 ? ((left + 1) as Stage) : current));

  const picture = PICTURES[dark ? 'dark' : 'light'];
  const shared = {
    accessibilityLabel: 'Kelto',
    onLoad: () => setIsLoaded(true),
    onError: () => leave(stage),
    style: styles.wordmark,
  };
  if (stage === 1) {
    return <CachingImage {...shared} source={picture} contentFit="contain" transition={null} />;
  }
  return (
    <Image
      {...shared}
      key={stage}
      role="img"
      source={stage === 0 && native ? native : picture}
      resizeMode="contain"
      fadeDuration={0}
    />
  );
}

const styles = StyleSheet.create({
  wordmark: { width: 148, height: 44 },
});
