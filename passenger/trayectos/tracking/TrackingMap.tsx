import { useDeferredValue, useRef, useState } from 'react';
import { StyleSheet } from 'react-native';

import { PROVIDER_GOOGLE, type Region } from '@/device/map/types';
import type { Coordinates } from '@/domain/coordinates';
import { MapView } from '@/passenger/maps/MapView';
import { Polyline } from '@/passenger/maps/Polyline';
import type { FollowVehicle } from '@/passenger/maps/useMapCamera';

import { TrackedVehicle } from '../TrackedVehicle';
import { movedCamera } from './camera';
import type { ShownUnit } from './shownUnits';
import type { TrackingChannel } from './trackingChannel';

interface Props {
  units: readonly ShownUnit[];
  channel: TrackingChannel;
  line: Coordinates[];
  lineColor: string;
  /** What the map shows unless the passenger has moved it. */
  region: Region;
  /** Each new object moves the camera to its region. */
  wish: Region | null;
  selectedId: string;
  isFollowing: boolean;
  isExpanded: boolean;
  showsUser: boolean;
  onSelect: (id: string) => void;
  onDrag: () => void;
}

/**
 * Degrees of latitude. When the map shows more than this, vehicles are drawn small, so that they
 * don't overlap.
 */
const TOWN = 0.05;

/** Screens load this file lazily, because it imports the map's code. */
export default function TrackingMap(props: Props) {
  const { channel, line, lineColor, selectedId, isFollowing, isExpanded, onSelect } = props;
  // Deferred, so that a touch needn't wait until all vehicles are drawn.
  const units = useDeferredValue(props.units);
  const follow = useRef<FollowVehicle>(null);
  const [onFollowPoint] = useState(() => (point: Coordinates) => follow.current?.(point));
  // A chosen vehicle that is filtered out has no marker to follow. The camera then follows its
  // reports instead.
  const followedId = isFollowing && units.some(({ id }) => id === selectedId) ? selectedId : null;
  const asked = {
    region: props.region,
    wish: props.wish,
    occasion: [selectedId, isFollowing, isExpanded].join(),
    isLed: !isExpanded || (selectedId !== '' && isFollowing),
    isTakenAlong: followedId !== null,
  };
  const [camera, setCamera] = useState(() => ({ ...asked, command: props.region }));
  const moved = movedCamera(camera, asked);
  if (moved !== camera) setCamera(moved);
  const [showsTown, setShowsTown] = useState(props.region.latitudeDelta > TOWN);

  return (
    <MapView
      provider={PROVIDER_GOOGLE}
      style={StyleSheet.absoluteFill}
      accessibilityLabel="Mapa de unidades"
      initialRegion={props.region}
      cameraCommand={camera.command}
      followVehicleId={followedId}
      followCoordinate={camera.command}
      vehicleFollowRef={follow}
      showsUserLocation={props.showsUser}
      showsMyLocationButton={false}
      scrollEnabled={isExpanded}
      zoomEnabled={isExpanded}
      rotateEnabled={false}
      pitchEnabled={false}
      onPanDrag={props.onDrag}
      onRegionChangeComplete={({ latitudeDelta }) => setShowsTown(latitudeDelta > TOWN)}
    >
      <Polyline coordinates={line} strokeColor={lineColor} strokeWidth={6} />
      {units.map((unit) => (
        <TrackedVehicle
          key={unit.id}
          unit={unit}
          channel={channel}
          selected={unit.id === selectedId}
          small={showsTown && unit.id !== selectedId}
          onSelect={isExpanded ? onSelect : undefined}
          onFollowPoint={unit.id === followedId ? onFollowPoint : undefined}
        />
      ))}
    </MapView>
  );
}
