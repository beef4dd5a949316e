import { type Href, useIsFocused, useRouter } from 'expo-router';
import { memo, useEffect, useMemo, useRef, useState } from 'react';
import { ScrollView, useWindowDimensions, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { mediaUrl } from '@/core/ui/mediaUrl';
import { Press } from '@/core/ui/Press';
import { useReduceMotion } from '@/core/ui/useReduceMotion';
import { links } from '@/device/links';

import { BannerArtwork } from './BannerArtwork';
import { bannerTarget, type ShownBanner, shownBanners } from './bannerRules';

const STAY_MS = 5000;
const USUAL_RATIO = 3.2;
const [MARGIN, WIDEST] = [24, 736];
/** While the carousel moves, the gaps between its scroll events are shorter than this. */
const REST_MS = 100;

interface Props {
  items: readonly ShownBanner[];
}

/** The home's pictures, one after the other, each with its own proportions. */
export const HomeBannerCarousel = memo(function HomeBannerCarousel({ items }: Props) {
  const { styles } = useThemed(sheet);
  const router = useRouter();
  const isOnTop = useIsFocused();
  const reduceMotion = useReduceMotion();
  const { width: windowWidth } = useWindowDimensions();
  const strip = useRef<ScrollView>(null);
  const [measured, setMeasured] = useState(0);
  const [page, setPage] = useState(0);
  const [ratios, setRatios] = useState<Record<string, number>>({});

  const banners = useMemo(() => shownBanners(items), [items]);
  const count = banners.length;
  const current = Math.max(0, Math.min(page, count - 1));
  const width = Math.max(1, measured || Math.min(WIDEST, windowWidth - MARGIN));
  const ratio = ratios[mediaUrl(banners[current]?.imageUrl)] ?? USUAL_RATIO;
  const height = Math.max(1, width / ratio);

  /** Runs while the carousel moves. */
  const moving = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(moving.current), []);

  const latest = useRef(current);
  latest.current = current;
  useEffect(() => {
    if (measured > 0) strip.current?.scrollTo({ x: latest.current * measured, animated: false });
  }, [measured, count]);

  useEffect(() => {
    if (count < 2 || measured === 0 || !isOnTop) return undefined;
    const timer = setInterval(() => {
      // The passenger is swiping.
      if (moving.current) return;
      const next = (current + 1) % count;
      strip.current?.scrollTo({ x: next * measured, animated: !reduceMotion });
      setPage(next);
    }, STAY_MS);
    return () => clearInterval(timer);
  }, [current, count, measured, isOnTop, reduceMotion]);

  function open({ ctaUrl }: ShownBanner) {
    const target = bannerTarget(ctaUrl);
    if (!target) return;
    if ('screen' in target) router.push(target.screen as Href);
    // The phone may have no browser.
    else links.open(target.page).catch(() => undefined);
  }

  if (count === 0) return null;
  return (
    <View onLayout={({ nativeEvent }) => setMeasured(nativeEvent.layout.width)}>
      <ScrollView
        ref={strip}
        horizontal
        pagingEnabled
        snapToInterval={width}
        decelerationRate="fast"
        showsHorizontalScrollIndicator={false}
        scrollEventThrottle={50}
        onScroll={({ nativeEvent }) => {
          const nearest = Math.round(nativeEvent.contentOffset.x / width);
          // Only the place where it comes to rest counts. Browsers don't report the end of a movement.
          clearTimeout(moving.current);
          moving.current = setTimeout(() => {
            moving.current = undefined;
            setPage(nearest);
          }, REST_MS);
        }}
        style={{ height }}
      >
        {banners.map((banner) => (
          <Press
            key={banner.id}
            accessibilityRole={banner.ctaUrl ? 'button' : 'image'}
            accessibilityLabel={banner.title?.trim() || 'Banner Kelto'}
            disabled={!banner.ctaUrl}
            disabledOpacity={1}
            onPress={() => open(banner)}
            style={{ width, height }}
          >
            <BannerArtwork
              imageUrl={banner.imageUrl}
              title={banner.title}
              onSize={(address, wide, high) => {
                if (wide > 0 && high > 0) {
                  setRatios((known) => ({ ...known, [address]: wide / high }));
                }
              }}
            />
          </Press>
        ))}
      </ScrollView>
      {count > 1 && (
        <View aria-hidden style={styles.dots}>
          {banners.map(({ id }, index) => (
            <View key={id} style={[styles.dot, index === current && styles.currentDot]} />
          ))}
        </View>
      )}
    </View>
  );
});

const sheet = createThemedStyleSheet((c) => ({
  dots: { flexDirection: 'row', justifyContent: 'center', gap: 5, paddingTop: 8 },
  dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: c.line },
  currentDot: { width: 18, backgroundColor: c.tealDark },
}));
