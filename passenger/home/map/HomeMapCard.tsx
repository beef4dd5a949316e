import { useRouter } from 'expo-router';
import { lazy, Suspense, useMemo, useRef, useState } from 'react';
import { ActivityIndicator, Text, View } from 'react-native';

import { createThemedStyleSheet, radius, shadow, useThemed } from '@/core/theme/passengerTheme';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import type { VehiclePoint } from '@/passenger/maps/useMapCamera';
import { identifiedRows } from '@/passenger/shell/rows';
import { useKeltoSpotlight } from '@/passenger/shell/tour/KeltoSpotlightProvider';

import { automaticRequestParams } from '../automaticRequest';
import { HomeVehicleBubble } from '../bubble/HomeVehicleBubble';
import { CorridorAccessNotice } from '../cards/CorridorAccessNotice';
import { availabilityLine } from '../state/availability';
import type { Home } from '../useHome';
import { useTravel } from '../useTravel';

const HomeMap = lazy(() => import('./HomeMap'));
const [HEAD_BOTTOM, FOOT_BOTTOM] = [62, 8];
const PADDING = { top: 54, right: 20, bottom: 28, left: 28 };

/** The map with what comes by, and the way to ask for it. */
export function HomeMapCard({ home, height }: { home: Home; height: number }) {
  const { styles, colors } = useThemed(sheet);
  const router = useRouter();
  const openTravel = useTravel();
  const { mapRef, refresh, replay, finish } = useKeltoSpotlight();
  const { asked, camera, isLocating, followedUnit, ride, shown } = home;
  const { flows } = asked;
  const favoriteDrivers = useMemo(
    () => new Set(identifiedRows(asked.favorites.data).map(({ id }) => id)),
    [asked.favorites.data],
  );
  const pointRef = useRef<VehiclePoint | null>(null);
  const [frame, setFrame] = useState({ width: 0, height: 0 });

  const line = availabilityLine(home, {
    isAsking: flows.isFetching && !flows.data,
    hasFailed: flows.isError,
    isFiltered: home.choices.comfort !== 'ANY',
  });

  function request() {
    if (ride) return router.navigate('/passenger/(tabs)/routes');
    const params = automaticRequestParams(home);
    if (!params) return openTravel();
    finish();
    return router.navigate({ pathname: '/passenger/automatic-request', params });
  }

  return (
    <View
      ref={mapRef}
      collapsable={false}
      onLayout={({ nativeEvent }) => {
        setFrame(nativeEvent.layout);
        refresh();
      }}
      style={[styles.frame, { height }]}
    >
      <Suspense fallback={<ActivityIndicator color={colors.blueText} style={styles.loader} />}>
        <HomeMap
          home={home}
          camera={camera.command}
          favoriteDrivers={favoriteDrivers}
          padding={PADDING}
          pointRef={pointRef}
          onSettled={camera.settled}
          onSelect={home.selectUnit}
          onClear={home.clearSelection}
        />
      </Suspense>

      <View style={styles.head}>
        <View style={styles.texts}>
          <Text accessibilityRole="header" style={styles.title}>
            Kelto cerca
          </Text>
          <Text accessibilityLiveRegion="polite" numberOfLines={1} style={styles.line}>
            {line}
          </Text>
        </View>
        <Press accessibilityLabel="Repetir guía de Kelto" onPress={replay} style={styles.help}>
          <Icon name="help-circle-outline" size={22} color={colors.blueText} />
        </Press>
      </View>

      <View pointerEvents="box-none" style={styles.foot}>
        {shown.access && !followedUnit && (
          <CorridorAccessNotice
            access={shown.access}
            walkingVisible={!ride && shown.walkingLine.length > 1}
            onPress={home.showAccess}
          />
        )}
        <View pointerEvents="box-none" style={styles.actions}>
          {/* The card of a chosen vehicle has its own way to a seat. */}
          {!followedUnit && (
            <Button
              icon={ride ? 'car' : 'flash'}
              label={ride ? 'Ver mi viaje' : 'Solicitar Kelto'}
              onPress={request}
              style={styles.request}
            />
          )}
          <Press
            accessibilityLabel="Centrar mi ubicación"
            aria-busy={isLocating}
            onPress={home.locate}
            style={styles.locate}
          >
            <Icon
              name={isLocating ? 'hourglass-outline' : 'locate'}
              size={22}
              color={colors.blueText}
            />
          </Press>
        </View>
      </View>

      {followedUnit && (
        <HomeVehicleBubble
          home={home}
          vehicle={followedUnit}
          favorite={favoriteDrivers.has(followedUnit.driverId)}
          pointRef={pointRef}
          frame={frame}
          topInset={HEAD_BOTTOM}
          bottomInset={FOOT_BOTTOM}
        />
      )}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  frame: { overflow: 'hidden', backgroundColor: c.surfaceAlt },
  loader: { flex: 1 },
  head: {
    ...shadow,
    position: 'absolute',
    top: 6,
    left: 8,
    right: 8,
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 48,
    paddingLeft: 12,
    borderRadius: radius.md,
    backgroundColor: c.surface,
  },
  texts: { flex: 1, minWidth: 0 },
  title: { ...texts.label, color: c.text },
  line: { ...texts.note, color: c.muted },
  help: { width: 48, height: 48, alignItems: 'center', justifyContent: 'center' },
  foot: { position: 'absolute', left: 8, right: 8, bottom: FOOT_BOTTOM, gap: 8 },
  actions: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  request: { ...shadow, paddingHorizontal: 20 },
  locate: {
    ...shadow,
    marginLeft: 'auto',
    width: 50,
    height: 50,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 25,
    backgroundColor: c.surface,
  },
}));
