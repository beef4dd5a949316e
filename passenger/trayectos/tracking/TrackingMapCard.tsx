import { useIsFocused } from 'expo-router';
import { lazy, Suspense, useMemo, useState } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { Spinner } from '@/core/ui/Spinner';
import type { Region } from '@/device/map/types';
import { routeColor } from '@/passenger/kit/routeColors';
import { StatusChip } from '@/passenger/kit/StatusChip';
import { regionForPath } from '@/passenger/maps/mapRegions';
import { tellWhatIsMissing } from '@/passenger/maps/missingLocation';

import { pointsOf, routeLine, withMarkerPadding } from '../routeLine';
import { followRegionForUnit, validUnitCoordinates } from './trackingRules';
import type { TrackingConnectionState } from './useRouteTracking';
import type { TrackingPage } from './useTracking';

const TrackingMap = lazy(() => import('./TrackingMap'));

const CONNECTIONS: Record<TrackingConnectionState, string> = {
  LIVE: 'Tiempo real activo',
  CONNECTING: 'Conectando…',
  RECONNECTING: 'Reconectando…',
  FALLBACK: 'Respaldo automático',
};

/** The map above the list: small and fixed, or large and movable. */
export function TrackingMapCard({ page }: { page: TrackingPage }) {
  const { styles, colors } = useThemed(sheet);
  const { channel, selected, listed, location } = page;
  const isOnTop = useIsFocused();
  const selectedId = selected?.id ?? '';
  const [isExpanded, setIsExpanded] = useState(false);
  const [led, setLed] = useState({ id: selectedId, isFollowing: true });
  // A newly chosen vehicle is followed.
  if (led.id !== selectedId) setLed({ id: selectedId, isFollowing: true });
  const { isFollowing } = led;
  const setIsFollowing = (next: boolean) => setLed({ id: selectedId, isFollowing: next });
  const [wish, setWish] = useState<Region | null>(null);

  const route = page.answer.data?.route ?? page.chosen;
  const { polyline, stops, directions } = route ?? {};
  const line = useMemo(
    () => routeLine({ polyline, stops, directions }),
    [polyline, stops, directions],
  );
  const drawn = useMemo(() => listed.filter(validUnitCoordinates), [listed]);
  const point = location?.coords;
  const region = useMemo(
    () =>
      selected && validUnitCoordinates(selected)
        ? followRegionForUnit(selected)
        : withMarkerPadding(
            regionForPath([...line, ...pointsOf(drawn), ...(point ? [point] : [])]),
          ),
    [selected, line, drawn, point],
  );

  async function centreOnPassenger() {
    const found = await page.locate();
    if (found.coords) setWish(withMarkerPadding(regionForPath([found.coords])));
    else tellWhatIsMissing(found);
  }
  function toggleFollowing() {
    setIsFollowing(!isFollowing);
    if (!isFollowing && selected) setWish(followRegionForUnit(selected));
  }

  const isLive = channel.connectionState === 'LIVE';
  const isLed = selected !== undefined && isFollowing;
  const legend = isLed
    ? 'Siguiendo unidad'
    : isExpanded
      ? 'Mueve el mapa para explorar'
      : 'Vista compacta';
  return (
    <View style={[styles.frame, { height: isExpanded ? 500 : 215 }]}>
      <Press
        accessibilityLabel={isExpanded ? 'Reducir mapa' : 'Maximizar mapa'}
        onPress={() => setIsExpanded(!isExpanded)}
        style={[styles.control, styles.topLeft]}
      >
        <Icon name={isExpanded ? 'contract' : 'expand'} size={16} color={colors.text} />
        <Text maxFontSizeMultiplier={1.3} style={styles.controlText}>
          {isExpanded ? 'Reducir' : 'Ampliar'}
        </Text>
      </Press>
      <View pointerEvents="none" style={styles.topRight}>
        <StatusChip
          tone={isLive ? 'green' : 'warning'}
          label={CONNECTIONS[channel.connectionState]}
        />
      </View>
      <View pointerEvents="none" style={styles.legend}>
        <View style={[styles.dot, { backgroundColor: isLive ? colors.green : colors.warning }]} />
        <Text style={styles.legendText}>{legend}</Text>
      </View>
      {selected ? (
        <Press
          accessibilityLabel={isFollowing ? 'Dejar de seguir la unidad' : 'Seguir la unidad'}
          onPress={toggleFollowing}
          style={[styles.control, styles.bottomRight, isFollowing && styles.following]}
        >
          <Icon
            name={isFollowing ? 'navigate' : 'navigate-outline'}
            size={20}
            color={isFollowing ? colors.white : colors.text}
          />
        </Press>
      ) : (
        <Press
          accessibilityLabel="Centrar mi ubicación"
          onPress={() => void centreOnPassenger()}
          style={[styles.control, styles.bottomRight]}
        >
          <Icon name="locate" size={20} color={colors.text} />
        </Press>
      )}
      {/* The map lies beneath the controls but comes after them in the code. Otherwise, screen
          readers would read all vehicles first. */}
      <View pointerEvents={isExpanded ? 'auto' : 'none'} style={styles.map}>
        <Suspense fallback={<Spinner color={colors.tealDark} style={styles.map} />}>
          <TrackingMap
            units={drawn}
            channel={channel.channel}
            line={line}
            lineColor={routeColor(route?.color)}
            region={region}
            wish={wish}
            selectedId={selectedId}
            isFollowing={isFollowing}
            isExpanded={isExpanded}
            showsUser={location?.status === 'ready' && isOnTop}
            onSelect={page.select}
            onDrag={() => setIsFollowing(false)}
          />
        </Suspense>
      </View>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  frame: {
    overflow: 'hidden',
    borderRadius: radius.xl,
    borderWidth: 1,
    borderColor: c.line,
    backgroundColor: c.surfaceAlt,
  },
  map: { flex: 1 },
  control: {
    ...bordered(c),
    position: 'absolute',
    zIndex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    minWidth: 44,
    minHeight: 44,
    paddingHorizontal: 11,
    borderRadius: 14,
  },
  controlText: { fontFamily: fonts.bold, fontSize: 12, color: c.text },
  topLeft: { top: 10, left: 10 },
  topRight: { position: 'absolute', zIndex: 1, top: 10, right: 10 },
  bottomRight: { right: 10, bottom: 10 },
  following: { borderColor: c.navyLight, backgroundColor: c.navyLight },
  legend: {
    position: 'absolute',
    zIndex: 1,
    left: 10,
    bottom: 10,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 10,
    paddingVertical: 6,
    borderRadius: radius.pill,
    backgroundColor: c.surface,
  },
  dot: { width: 8, height: 8, borderRadius: 4 },
  legendText: { fontFamily: fonts.bold, fontSize: 11, color: c.text },
}));
