import { useEffect, useState } from 'react';
import { useWindowDimensions, View } from 'react-native';

import { useAuth } from '@/core/session/AuthProvider';
import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { Screen } from '@/passenger/shell/kit/Screen';
import { useKeltoSpotlight } from '@/passenger/shell/tour/KeltoSpotlightProvider';

import { HomeHead } from './HomeHead';
import { HomeMapCard } from './map/HomeMapCard';
import { useHome } from './useHome';

const GAP = 7;
/** What lies over the map needs so much, and the map some space between. */
const LOWEST_MAP = 300;

/** What comes by, how far the passenger must walk, and the way to a seat. */
export function HomeScreen() {
  const { styles } = useThemed(sheet);
  const home = useHome();
  const window = useWindowDimensions();
  const [viewport, setViewport] = useState(0);
  const [head, setHead] = useState(0);
  useTourWhenReady(home.isActive && !home.isLocating && home.asked.ride.isSuccess && !home.ride);

  const rest = viewport > 0 && head > 0 ? viewport - head - GAP : window.height * 0.48;
  return (
    <Screen compact edgeToEdge flushBottom onViewportHeight={setViewport}>
      <View
        onLayout={({ nativeEvent }) => setHead(Math.ceil(nativeEvent.layout.height))}
        style={styles.head}
      >
        <HomeHead home={home} />
      </View>
      <HomeMapCard home={home} height={Math.max(LOWEST_MAP, Math.floor(rest))} />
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
}));
