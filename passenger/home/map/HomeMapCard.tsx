import { useRouter } from 'expo-router';
import { type ComponentProps, useRef, useState } from 'react';
import { type LayoutChangeEvent, StyleSheet, Text, View } from 'react-native';

import { createThemedStyleSheet, radius, shadow, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { bordered } from '@/core/ui/bordered';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import type { VehiclePoint } from '@/passenger/maps/useMapCamera';
import { automaticRequestParams } from '@/passenger/ride/automatic/automaticRequest';
import { useTravel } from '@/passenger/ride/useTravel';
import { useKeltoSpotlight } from '@/passenger/shell/tour/KeltoSpotlightProvider';

import { paddingForCard } from '../bubble/cardPlacement';
import { HomeVehicleBubble } from '../bubble/HomeVehicleBubble';
import { AccessNotice, RouteNotice } from '../cards/MapNotices';
import { LocateIcon } from '../LocateIcon';
import { CALCULATING } from '../state/unavailable';
import type { HomeOnScreen } from '../useHomeScreen';
import { GuardedHomeMap } from './GuardedHomeMap';

const [HEAD_BOTTOM, FOOT_BOTTOM] = [62, 8];
/** The gaps above the head and below the foot, and another one between them. */
const AROUND_STACKS = 6 + 8 + 8;
/** The height of the map that stays free between its head and its foot. */
const FREE_MAP = 104;

/**
 * The map with the vehicles, and the way to request a seat. `room`: the height that the screen has
 * for it.
 */
export function HomeMapCard({ home, room }: { home: HomeOnScreen; room: number }) {
  const { styles } = useThemed(sheet);
  const { mapRef, refresh, finish } = useKeltoSpotlight();
  const { choices, followedUnit, isLocating } = home;
  const mainButton = useMainButton(home);
  const pointRef = useRef<VehiclePoint | null>(null);
  const [frame, setFrame] = useState({ width: 0, height: 0 });
  const [stacks, setStacks] = useState({ top: 0, foot: 0 });
  const [card, setCard] = useState(0);
  const height = Math.max(room, Math.ceil(AROUND_STACKS + FREE_MAP + stacks.top + stacks.foot));
  // A chosen vehicle hides the notices for a moment. The map must not jump under the finger then.
  const measure = (stack: keyof typeof stacks) =>
    followedUnit || choices.isMapExpanded
      ? undefined
      : ({ nativeEvent: { layout } }: LayoutChangeEvent) =>
          setStacks((before) => ({ ...before, [stack]: layout.height }));

  const padding = followedUnit
    ? paddingForCard(frame, card, HEAD_BOTTOM, FOOT_BOTTOM)
    : { top: 6 + stacks.top + 8, right: 20, bottom: FOOT_BOTTOM + stacks.foot + 8, left: 28 };

  function showAccess() {
    finish();
    home.showAccess();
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
      <View pointerEvents="box-none" onLayout={measure('top')} style={styles.top}>
        <HomeMapHead home={home} />
        {!followedUnit && <RouteNotice home={home} onPress={showAccess} />}
      </View>
      <View pointerEvents="box-none" onLayout={measure('foot')} style={styles.foot}>
        {!followedUnit && <AccessNotice home={home} onPress={showAccess} />}
        <View pointerEvents="box-none" style={styles.actions}>
          {!followedUnit && mainButton && <Button {...mainButton} style={styles.request} />}
          <Press
            accessibilityLabel="Centrar mi ubicación"
            aria-busy={isLocating}
            onPress={home.locate}
            style={styles.locate}
          >
            <LocateIcon size={22} isLocating={isLocating} />
          </Press>
        </View>
      </View>
      {followedUnit && !choices.isMapExpanded && (
        <View pointerEvents="box-none" style={styles.card}>
          <HomeVehicleBubble
            home={home}
            vehicle={followedUnit}
            pointRef={pointRef}
            frame={frame}
            topInset={HEAD_BOTTOM}
            bottomInset={FOOT_BOTTOM}
            onHeight={setCard}
            // While its arrival is being calculated, the vehicle may still turn out to have a seat.
            otherwise={home.unavailableReason === CALCULATING ? undefined : mainButton}
          />
        </View>
      )}
      {/* Screen readers read the map last, as on the expanded one. Both maps at once would be
          too much for a cheap phone. */}
      {!choices.isMapExpanded && (
        <GuardedHomeMap home={home} padding={padding} pointRef={pointRef} />
      )}
    </View>
  );
}

function HomeMapHead({ home }: { home: HomeOnScreen }) {
  const { styles, colors } = useThemed(sheet);
  const { replay, finish } = useKeltoSpotlight();
  const { alert, search, visibleUnits } = home;

  function openMap() {
    finish();
    home.openMap();
  }
  return (
    <View style={styles.head}>
      <View style={styles.texts}>
        <Text accessibilityRole="header" maxFontSizeMultiplier={1.2} style={styles.title}>
          Kelto cerca
        </Text>
        {/* As a status message, the text is read as a whole. Otherwise, browsers only read the
            changed minutes. */}
        <Text {...ANNOUNCED_NEWS} numberOfLines={1} maxFontSizeMultiplier={1.2} style={styles.line}>
          {/* The minutes are what every passenger looks for. */}
          {home.availability.split(/(\d+ min)/).map((part, index) => (
            <Text key={index} style={index % 2 === 1 && styles.minutes}>
              {part}
            </Text>
          ))}
        </Text>
      </View>
      {home.isOutdated && (
        <Press
          accessibilityLabel="Actualizar llegadas"
          onPress={home.asked.refreshAvailability}
          style={styles.tool}
        >
          <Icon name="refresh" size={22} color={colors.blueText} />
        </Press>
      )}
      {search.active && (
        <Press
          accessibilityLabel="Cancelar búsqueda de KELTO"
          aria-busy={search.isCancelling}
          disabled={search.isCancelling}
          onPress={() => void search.cancel()}
          style={styles.tool}
        >
          <Icon name="close-circle-outline" size={22} color={colors.danger} />
        </Press>
      )}
      {!search.active && visibleUnits.length === 0 && alert.isPossible && (
        <Press
          accessibilityLabel="Avisarme cuando haya un KELTO"
          onPress={() => {
            alert.setIsOpen(true);
            openMap();
          }}
          style={styles.tool}
        >
          <Icon
            name={alert.active ? 'notifications' : 'notifications-outline'}
            size={22}
            color={colors.blueText}
          />
        </Press>
      )}
      <Press accessibilityLabel="Explorar mapa" onPress={openMap} style={styles.explore}>
        <Icon name="expand-outline" size={17} color={colors.blueText} />
        {/* With larger text, this word would push the minutes out of their row. */}
        <Text maxFontSizeMultiplier={1.2} style={styles.exploreText}>
          Explorar
        </Text>
      </Press>
      <Press accessibilityLabel="Repetir guía de Kelto" onPress={replay} style={styles.tool}>
        <Icon name="help-circle-outline" size={22} color={colors.blueText} />
      </Press>
    </View>
  );
}

/** The button that requests a seat in the next vehicle, or opens the current ride or search. */
function useMainButton(home: HomeOnScreen): ComponentProps<typeof Button> | undefined {
  const router = useRouter();
  const openTravel = useTravel();
  const { finish } = useKeltoSpotlight();
  const { ride, search } = home;

  if (search.active) {
    return {
      icon: 'checkmark',
      waiting: !search.isFound,
      label: search.isFound ? 'Revisar viaje' : 'Buscando tu KELTO…',
      accessibilityLabel: search.isFound ? 'Revisar viaje' : 'Buscando tu KELTO. Revisar búsqueda',
      onPress: search.review,
    };
  }
  if (home.isFar) return undefined;
  function request() {
    if (ride) return router.navigate('/passenger/(tabs)/routes');
    const params = automaticRequestParams(home);
    if (!params) return openTravel();
    finish();
    return router.navigate({ pathname: '/passenger/automatic-request', params });
  }
  return {
    icon: ride ? 'car' : 'flash',
    label: ride ? 'Ver mi viaje' : 'Solicitar Kelto',
    onPress: request,
  };
}

const sheet = createThemedStyleSheet((c) => ({
  frame: { overflow: 'hidden', backgroundColor: c.surfaceAlt },
  top: { position: 'absolute', zIndex: 1, top: 6, left: 8, right: 8, gap: 6 },
  head: {
    ...bordered(c),
    ...shadow,
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 48,
    paddingLeft: 12,
    borderRadius: radius.md,
  },
  texts: { flex: 1, minWidth: 0 },
  title: { ...texts.label, color: c.text },
  line: { ...texts.note, color: c.muted },
  minutes: { ...texts.strong, color: c.text },
  tool: { width: 42, height: 48, alignItems: 'center', justifyContent: 'center' },
  explore: { flexDirection: 'row', alignItems: 'center', gap: 5, minHeight: 48, paddingLeft: 8 },
  exploreText: { ...texts.label, color: c.blueText },
  foot: { position: 'absolute', zIndex: 1, left: 8, right: 8, bottom: FOOT_BOTTOM, gap: 8 },
  card: { ...StyleSheet.absoluteFill, zIndex: 2 },
  actions: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  request: { ...shadow, paddingHorizontal: 20 },
  locate: {
    ...bordered(c),
    ...shadow,
    marginLeft: 'auto',
    width: 50,
    height: 50,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 25,
  },
}));
