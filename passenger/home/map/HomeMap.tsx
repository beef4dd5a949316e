import { memo, type RefObject, useDeferredValue, useRef, useState } from 'react';

import type { Region } from '@/device/map/types';
import type { Coordinates } from '@/passenger/maps/coordinates';
import { KeltoMapPin } from '@/passenger/maps/KeltoMapPin';
import { LiveVehicleMarker } from '@/passenger/maps/LiveVehicleMarker';
import { MapView } from '@/passenger/maps/MapView';
import { Marker } from '@/passenger/maps/Marker';
import { Polyline } from '@/passenger/maps/Polyline';
import type { FollowVehicle, VehiclePoint } from '@/passenger/maps/useMapCamera';
import { useKeltoTheme } from '@/passenger/shell/KeltoThemeProvider';

import type { HomeUnit } from '../state/fleet';
import type { HomeState } from '../state/homeState';

interface Props {
  home: Pick<
    HomeState,
    | 'followedUnit'
    | 'line'
    | 'location'
    | 'position'
    | 'ride'
    | 'selectedUnit'
    | 'shown'
    | 'visibleUnits'
  >;
  camera: Region;
  favoriteDrivers: ReadonlySet<string>;
  padding: { top: number; right: number; bottom: number; left: number };
  /** Filled by the map: where on it a vehicle is drawn. */
  pointRef: RefObject<VehiclePoint | null>;
  onSettled: (region: Region) => void;
  onSelect: (unitId: string) => void;
  onClear: () => void;
}

const NO_PADDING = { top: 0, right: 0, bottom: 0, left: 0 };
const WALK_COLORS = { light: '#087F72', dark: '#5EEAD4' };

/** The passenger, the way of the vehicles and how to get to it. It brings the map along: load it late. */
export default function HomeMap(props: Props) {
  const { home, camera, favoriteDrivers, onSelect, onClear } = props;
  const { mode } = useKeltoTheme();
  const { followedUnit, line, location, position, ride, selectedUnit, shown } = home;
  const { access, isOutsideCorridor, walkingLine } = shown;
  const followRef = useRef<FollowVehicle | null>(null);
  const [follow] = useState(() => (point: Coordinates) => followRef.current?.(point));
  // A finger never waits for the news of all vehicles.
  const units = useDeferredValue(home.visibleUnits);
  const isFree = followedUnit === undefined;
  return (
    <MapView
      style={{ flex: 1 }}
      initialRegion={camera}
      cameraCommand={camera}
      mapPadding={isFree ? props.padding : NO_PADDING}
      scrollEnabled={isFree}
      zoomEnabled={isFree}
      rotateEnabled={isFree}
      pitchEnabled={false}
      accessibilityLabel="Mapa de tu trayecto"
      vehiclePointRef={props.pointRef}
      vehicleFollowRef={followRef}
      followVehicleId={followedUnit?.id}
      followCoordinate={followedUnit && placeOf(followedUnit)}
      onRegionChangeComplete={props.onSettled}
      onPress={onClear}
    >
      {line && (
        <Polyline
          key={line.id}
          coordinates={line.points}
          strokeColor={line.color}
          strokeWidth={5}
        />
      )}
      {!ride && walkingLine.length > 1 && (
        <Polyline
          coordinates={walkingLine}
          strokeColor={WALK_COLORS[mode]}
          strokeWidth={4}
          lineDashPattern={[6, 5]}
        />
      )}
      {location.status === 'ready' && (
        <Marker
          markerKind="user"
          title="Tu ubicación"
          coordinate={position}
          walkingMotion
          zIndex={100}
        />
      )}
      {units.map((unit) => (
        <HomeVehicle
          key={unit.id}
          unit={unit}
          favorite={favoriteDrivers.has(unit.driverId)}
          selected={unit.id === selectedUnit?.id}
          isFollowed={unit.id === followedUnit?.id}
          onFollowPoint={follow}
          onSelect={onSelect}
          onClear={onClear}
        />
      ))}
      {access && isOutsideCorridor && (
        <Marker
          markerKind="stop"
          title="Acceso aproximado al trayecto"
          coordinate={{ latitude: access.point.lat, longitude: access.point.lng }}
          anchor={{ x: 0.5, y: 1 }}
          zIndex={80}
        >
          <KeltoMapPin variant="pickup" compact />
        </Marker>
      )}
    </MapView>
  );
}

const placeOf = ({ lat, lng }: HomeUnit): Coordinates => ({ latitude: lat, longitude: lng });

interface VehicleProps {
  unit: HomeUnit;
  favorite: boolean;
  selected: boolean;
  isFollowed: boolean;
  onFollowPoint: (point: Coordinates) => void;
  onSelect: (id: string) => void;
  onClear: () => void;
}

const HomeVehicle = memo(function HomeVehicle(props: VehicleProps) {
  const { unit, favorite, selected, isFollowed, onFollowPoint, onSelect, onClear } = props;
  const [select] = useState(() => () => onSelect(unit.id));
  return (
    <LiveVehicleMarker
      unit={unit}
      favorite={favorite}
      selected={selected}
      suppressCallout
      zIndex={selected ? 110 : 70}
      onFollowPoint={isFollowed ? onFollowPoint : undefined}
      onPress={isFollowed ? onClear : select}
    />
  );
});
