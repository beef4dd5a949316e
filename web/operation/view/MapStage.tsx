import { useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { keepLast } from '@/core/tools/keepLast';
import { Polyline } from '@/device/map';
import { placeOf } from '@/domain/coordinates';
import type { Point } from '@/domain/geometry';
import { officialRouteColor } from '@/driver/dispatch/trayectos/lines';
import { physicalStops, stopNoticePassengers } from '@/driver/journey/figures';
import { PlaceMark, VehicleMark } from '@/web/maps/PlaceMark';
import { WebMap } from '@/web/maps/WebMap';

import {
  chosenDirection,
  goodFix,
  isOwned,
  isRunning,
  journeyPath,
  mapCenter,
  offersOf,
  routePoints,
  shownTrayecto,
} from '../figures';
import type { WebState } from '../state';
import { useActions, useDay } from './context';
import { AutopilotChip, MapButtons, MapTag } from './MapOverlays';

/** The map, with everything on top of it that the driver needs while driving. */
export function MapStage() {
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

/** On a map lower than this, most texts are hidden to make room for the unit. */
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

const shownLine = keepLast((points: readonly Point[]) => points.map(placeOf));
const NO_LINE: readonly Point[] = [];

function lineOf(state: WebState) {
  const path = journeyPath(state);
  if (path.length > 1) return { points: path, width: 6 };
  // The line runs in the outbound direction, so it would be wrong for the way back.
  const isShown =
    state.journey !== null || (!isRunning(state) && chosenDirection(state)?.id === 'OUTBOUND');
  return { points: isShown ? routePoints(state) : NO_LINE, width: 4 };
}

function Lines() {
  const { points, width } = useDay(lineOf);
  const color = useDay((state) => officialRouteColor(shownTrayecto(state)?.color));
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

const styles = StyleSheet.create({
  stage: { flex: 1, minHeight: 140, overflow: 'hidden' },
});
