import { useState } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { keepLast } from '@/core/tools/keepLast';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press, type PressProps } from '@/core/ui/Press';
import { Polyline } from '@/device/map';
import type { Point } from '@/domain/geometry';
import { motionBreakdown, motionSummary } from '@/driver/dispatch/motionTexts';
import { officialRouteColor } from '@/driver/dispatch/offerLabels';
import { physicalStops, stopNoticePassengers } from '@/driver/journey/figures';
import { PlaceMark, VehicleMark } from '@/web/maps/PlaceMark';
import { WebMap } from '@/web/maps/WebMap';

import {
  chosenDirection,
  chosenTrayecto,
  goodFix,
  isOwned,
  isRunning,
  journeyPath,
  mapCenter,
  offersOf,
  routePoints,
} from '../figures';
import type { WebState } from '../state';
import { isBusy, useActions, useDay } from './context';

/** The map, and over it what the driver needs while driving. */
export function MapStage() {
  const { styles } = useThemed(sheet);
  const [mapKey, setMapKey] = useState(0);
  const [isLow, setLow] = useState(false);
  const hasJourney = useDay(
    (state) => isRunning(state) && isOwned(state) && state.journey !== null,
  );
  return (
    <View
      onLayout={({ nativeEvent }) => setLow(nativeEvent.layout.height < LOW)}
      style={styles.stage}
    >
      <TownMap key={mapKey} />
      {hasJourney && <AutopilotChip />}
      <MapButtons onReload={() => setMapKey(mapKey + 1)} />
      <MapTag isLow={isLow} />
    </View>
  );
}

/** So much of the map belongs to the unit: the rest of the words goes. */
const LOW = 280;

function TownMap() {
  const { explore, showMap, turnMap } = useActions();
  const center = useDay(mapCenter);
  const [zoom, heading, follow] = useDay((state) => [state.zoom, state.heading, state.follow]);
  const isDriving = useDay((state) => isRunning(state) && goodFix(state) !== null);
  return (
    <WebMap
      center={center}
      zoom={zoom}
      heading={heading}
      follow={follow}
      anchor={isDriving ? 0.6 : 0.5}
      onExplore={explore}
      onReady={showMap}
      onTurnable={turnMap}
    >
      <Lines />
      <Marks />
    </WebMap>
  );
}

const onMap = (points: readonly Point[]) =>
  points.map(({ lat, lng }) => ({ latitude: lat, longitude: lng }));
const shownLine = keepLast(onMap);
const NO_LINE: readonly Point[] = [];

function lineOf(state: WebState) {
  const path = journeyPath(state);
  if (path.length > 1) return { points: path, width: 6 };
  // The line leads outbound: for the way back it would point the wrong way.
  const isShown =
    state.journey !== null || (!isRunning(state) && chosenDirection(state)?.id === 'OUTBOUND');
  return { points: isShown ? routePoints(state) : NO_LINE, width: 4 };
}

function Lines() {
  const { points, width } = useDay(lineOf);
  const color = useDay((state) =>
    officialRouteColor(state.operation?.unit.route?.color ?? chosenTrayecto(state)?.color),
  );
  return points.length > 1 ? (
    <Polyline coordinates={shownLine(points)} strokeColor={color} strokeWidth={width} zIndex={20} />
  ) : null;
}

function Marks() {
  const { showOffer } = useActions();
  const fix = useDay(goodFix);
  const heading = useDay((state) => state.heading);
  const stops = useDay(physicalStops);
  const notices = useDay(stopNoticePassengers);
  const offers = useDay(offersOf);
  return (
    <>
      {stops.map(({ id, type, label, lat, lng }, index) => (
        <PlaceMark
          key={id}
          kind={type === 'PICKUP' ? 'pickup' : 'dropoff'}
          at={{ lat, lng }}
          label={String(index + 1)}
          title={`${index + 1}. ${type === 'PICKUP' ? 'Recoger' : 'Dejar'} · ${label}`}
        />
      ))}
      {notices.map(
        ({ notice, passengerName }) =>
          notice.point && (
            <PlaceMark
              key={notice.id}
              kind="stop"
              at={notice.point}
              title={`Parada solicitada · ${passengerName || 'Pasajero'}`}
            />
          ),
      )}
      {offers.map(({ requestId, pickup, pickupEtaMinutes, partySize }) => (
        <PlaceMark
          key={requestId}
          kind="candidate"
          at={pickup}
          label={`${pickupEtaMinutes}m`}
          title={`${pickupEtaMinutes} min · ${partySize} puestos · ${pickup.label}`}
          onPress={() => showOffer(requestId)}
        />
      ))}
      {fix && <VehicleMark at={fix} heading={heading} />}
    </>
  );
}

function AutopilotChip() {
  const { styles, colors } = useThemed(sheet);
  const { toggleAutopilot } = useActions();
  const autopilot = useDay((state) => state.autopilot);
  const busy = useDay(isBusy);
  return (
    <Press
      role="switch"
      aria-checked={autopilot}
      disabled={busy}
      onPress={toggleAutopilot}
      style={styles.chip}
    >
      <Icon name="sparkles" size={16} color={colors.text} />
      <Text style={styles.chipText}>AUTOPILOTO</Text>
      <Icon
        name={autopilot ? 'toggle' : 'toggle-outline'}
        size={24}
        color={autopilot ? colors.green : colors.muted}
      />
    </Press>
  );
}

function MapButtons({ onReload }: { onReload: () => void }) {
  const { styles } = useThemed(sheet);
  const { zoomBy, explore, comeBack } = useActions();
  const mapReady = useDay((state) => state.mapReady);
  const follow = useDay((state) => state.follow);
  return (
    <View pointerEvents="box-none" style={styles.buttons}>
      {!mapReady && <MapButton hasWord icon="refresh" label="Recargar mapa" onPress={onReload} />}
      <MapButton icon="add" label="Acercar" onPress={() => zoomBy(1)} />
      <MapButton icon="remove" label="Alejar" onPress={() => zoomBy(-1)} />
      {follow ? (
        <MapButton hasWord icon="hand-left-outline" label="Explorar" onPress={explore} />
      ) : (
        <MapButton hasWord icon="locate" label="Centrar" onPress={comeBack} />
      )}
    </View>
  );
}

interface MapButtonProps extends PressProps {
  icon: IconName;
  label: string;
  /** Nobody knows it by its icon alone. */
  hasWord?: boolean;
}

function MapButton({ icon, label, hasWord, ...press }: MapButtonProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Press {...press} accessibilityLabel={label} style={styles.button}>
      <Icon name={icon} size={22} color={colors.text} />
      {hasWord && <Text style={styles.chipText}>{label}</Text>}
    </Press>
  );
}

function tagOf(state: WebState): string[] {
  const { journey, operation, follow, mapTurns } = state;
  const followed = mapTurns ? 'Seguimiento · rumbo' : 'Seguimiento · norte arriba';
  const fix = goodFix(state);
  const gps = fix ? `GPS ±${Math.round(fix.accuracy ?? 0)} m` : 'Sin GPS preciso';
  return [
    journey ? motionSummary(operation?.keltoMotion) : 'Trayecto oficial',
    journey ? motionBreakdown(operation?.keltoMotion) : '',
    gps,
    follow ? followed : 'Explorando · recentrado automático',
  ].filter(Boolean);
}

function MapTag({ isLow }: { isLow: boolean }) {
  const { styles } = useThemed(sheet);
  const all = useDay(tagOf);
  const lines = isLow ? all.slice(-2, -1) : all;
  return (
    <View pointerEvents="none" style={styles.tag}>
      {lines.map((line) => (
        <Text key={line} style={styles.tagText}>
          {line}
        </Text>
      ))}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  stage: { flex: 1, minHeight: 140, overflow: 'hidden' },
  chip: {
    position: 'absolute',
    left: 10,
    top: 10,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 7,
    minHeight: 44,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderColor: c.line,
    borderRadius: 22,
    backgroundColor: c.surface,
  },
  chipText: { fontFamily: fonts.black, fontSize: 12, color: c.text },
  // On a low map they go on in a second column.
  buttons: {
    position: 'absolute',
    right: 10,
    top: 10,
    bottom: 10,
    flexWrap: 'wrap-reverse',
    alignContent: 'flex-start',
    alignItems: 'flex-start',
    gap: 6,
  },
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    minWidth: 44,
    height: 44,
    paddingHorizontal: 10,
    borderWidth: 1,
    borderColor: c.line,
    borderRadius: 14,
    backgroundColor: c.surface,
  },
  tag: {
    position: 'absolute',
    left: 10,
    bottom: 10,
    maxWidth: 245,
    paddingHorizontal: 10,
    paddingVertical: 6,
    borderRadius: 10,
    backgroundColor: 'rgba(7, 30, 70, 0.86)',
    __keltoFixedColors: true,
  },
  tagText: { fontFamily: fonts.medium, fontSize: 11.5, color: '#FFFFFF' },
}));
