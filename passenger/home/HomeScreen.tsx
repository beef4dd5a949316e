import { useEffect, useState } from 'react';
import { useWindowDimensions, View } from 'react-native';

import { useAuth } from '@/core/session/AuthProvider';
import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import type { HomeBanner } from '@/domain/messages';
import { RouteTimeline } from '@/passenger/routes/timeline/RouteTimeline';
import { ErrorState } from '@/passenger/shell/kit/ErrorState';
import { Screen } from '@/passenger/shell/kit/Screen';
import { routeColor } from '@/passenger/shell/routeColors';
import { identifiedRows } from '@/passenger/shell/rows';
import { useKeltoSpotlight } from '@/passenger/shell/tour/KeltoSpotlightProvider';

import { HomeBannerCarousel } from './cards/HomeBannerCarousel';
import { HomeHead } from './HomeHead';
import { HomeMapCard } from './map/HomeMapCard';
import { useHome } from './useHome';

const GAP = 7;
/** So far the tab bar's raised button reaches over the screen. */
const TAB_BUTTON = 26;
/** What lies over the map needs so much, and the map some space between. */
const LOWEST_MAP = 300;

/** What comes by, how far the passenger must walk, and the way to a seat. */
export function HomeScreen() {
  const { styles } = useThemed(sheet);
  const home = useHome();
  const window = useWindowDimensions();
  const [viewport, setViewport] = useState(0);
  const [head, setHead] = useState(0);
  const [timeline, setTimeline] = useState(0);
  useTourWhenReady(home.isActive && !home.isLocating && home.asked.ride.isSuccess && !home.ride);

  const { asked, shown } = home;
  const isMeasured = viewport > 0 && head > 0 && timeline > 0;
  const rest = isMeasured ? viewport - head - timeline - GAP - TAB_BUTTON : window.height * 0.48;
  return (
    <Screen compact edgeToEdge flushBottom onViewportHeight={setViewport}>
      <View
        onLayout={({ nativeEvent }) => setHead(Math.ceil(nativeEvent.layout.height))}
        style={styles.head}
      >
        <HomeHead home={home} />
      </View>
      <HomeMapCard home={home} height={Math.max(LOWEST_MAP, Math.floor(rest))} />
      <View onLayout={({ nativeEvent }) => setTimeline(Math.ceil(nativeEvent.layout.height))}>
        <RouteTimeline
          origin={home.position}
          units={home.timelineUnits}
          locationReady={home.isLocated}
          publishedRoute={shown.route}
          publishedDirection={shown.direction}
          preferredTargetZoneId={shown.direction?.targetZoneId}
          directionControlled
          onChangeDirection={shown.directions.length > 1 ? home.changeDirection : undefined}
          arrivals={shown.approachArrivals}
          lineColor={shown.route && routeColor(shown.route.color)}
          showPopover={false}
          selectedId={home.choices.unitId}
          onSelect={home.selectUnit}
          onClear={home.clearSelection}
          onLocate={home.center}
        />
      </View>
      <View style={[styles.head, styles.banners]}>
        <HomeBannerCarousel items={identifiedRows<HomeBanner>(asked.banners.data?.banners)} />
        {asked.banners.isError && (
          <ErrorState
            message={asked.banners.error.message}
            onRetry={() => void asked.banners.refetch()}
          />
        )}
      </View>
    </Screen>
  );
}

/** The guided tour begins when nothing else asks for attention. */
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
