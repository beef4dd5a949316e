import { memo, useDeferredValue, useEffect, useMemo, useState } from 'react';
import { useWindowDimensions, View } from 'react-native';

import { useAuth } from '@/core/session/AuthProvider';
import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { identifiedRows } from '@/core/tools/rows';
import type { HomeBanner } from '@/domain/messages';
import { ErrorState } from '@/passenger/kit/ErrorState';
import { Screen } from '@/passenger/kit/Screen';
import { useKeltoSpotlight } from '@/passenger/shell/tour/KeltoSpotlightProvider';

import { HomeBannerCarousel } from './cards/HomeBannerCarousel';
import { ExpandedMap } from './expanded/ExpandedMap';
import { HomeHead } from './HomeHead';
import { HomeTimeline } from './HomeTimeline';
import { HomeMapCard } from './map/HomeMapCard';
import { type HomeOnScreen, useHomeScreen } from './useHomeScreen';

const GAP = 7;
/** How far the tab bar's raised button reaches over the screen. */
const TAB_BUTTON = 26;
/**
 * The height of everything around the map on a usual phone. Used until it has been measured, so
 * that the map doesn't jump.
 */
const AROUND_MAP = 337;

/**
 * The passenger's home: the vehicles that are coming, the walk to them, and the way to request a
 * seat.
 */
export function HomeScreen() {
  const home = useHomeScreen();
  useTourWhenReady(home.isActive && !home.isLocating && home.asked.ride.isSuccess && !home.ride);
  // Each answer renders the whole town again, which takes a while. Deferring that lets the app
  // handle touches first.
  return <HomePage home={useDeferredValue(home)} />;
}

const HomePage = memo(function HomePage({ home }: { home: HomeOnScreen }) {
  const { styles } = useThemed(sheet);
  const window = useWindowDimensions();
  const [viewport, setViewport] = useState(0);
  const [head, setHead] = useState(0);
  const [timeline, setTimeline] = useState(0);

  const { asked, choices } = home;
  const { data: pictures } = asked.banners;
  const banners = useMemo(() => identifiedRows<HomeBanner>(pictures?.banners), [pictures]);
  const isMeasured = viewport > 0 && head > 0 && timeline > 0;
  const room = isMeasured
    ? viewport - head - timeline - GAP - TAB_BUTTON
    : Math.max(window.height * 0.48, window.height - AROUND_MAP);
  return (
    <Screen compact edgeToEdge flushBottom onViewportHeight={setViewport}>
      <View
        onLayout={({ nativeEvent }) => setHead(Math.ceil(nativeEvent.layout.height))}
        style={styles.head}
      >
        <HomeHead home={home} />
      </View>
      <HomeMapCard home={home} room={Math.floor(room)} />
      <View
        onLayout={({ nativeEvent }) => {
          // It is empty while the map is expanded.
          if (nativeEvent.layout.height > 0) setTimeline(Math.ceil(nativeEvent.layout.height));
        }}
      >
        {!choices.isMapExpanded && <HomeTimeline home={home} />}
      </View>
      <View style={[styles.head, styles.banners]}>
        <HomeBannerCarousel items={banners} />
        {asked.banners.isError && (
          <ErrorState
            message={asked.banners.error.message}
            onRetry={() => void asked.banners.refetch()}
          />
        )}
      </View>
      {choices.isMapExpanded && <ExpandedMap home={home} />}
    </Screen>
  );
});

/** Starts the guided tour when nothing else needs the passenger's attention. */
function useTourWhenReady(isReady: boolean): void {
  const { user } = useAuth();
  const { beginOnce } = useKeltoSpotlight();
  const userId = user?.id ?? '';
  useEffect(() => {
    if (isReady) void beginOnce(userId);
  }, [isReady, beginOnce, userId]);
}

const sheet = createThemedStyleSheet(() => ({
  head: {
    width: '100%',
    maxWidth: 760,
    alignSelf: 'center',
    paddingHorizontal: 12,
    marginBottom: GAP,
  },
  banners: { paddingVertical: 10 },
}));
