import { memo, type RefObject, useMemo, useRef, useState } from 'react';

import { identifiedRows } from '@/core/tools/rows';
import { type Coordinates, placeOf } from '@/domain/coordinates';
import { useKeltoTheme } from '@/passenger/kit/KeltoThemeProvider';
import { routeColor } from '@/passenger/kit/routeColors';
import type { HomeUnit } from '@/passenger/maps/fleet';
import { KeltoMapPin } from '@/passenger/maps/KeltoMapPin';
import { LiveVehicleMarker } from '@/passenger/maps/LiveVehicleMarker';
import { MapView } from '@/passenger/maps/MapView';
import { Marker } from '@/passenger/maps/Marker';
import { Polyline } from '@/passenger/maps/Polyline';
import type { FollowVehicle, MapMiddle, VehiclePoint } from '@/passenger/maps/useMapCamera';

import type { QuickState } from '../quickRequest/quickState';
import type { RouteLine } from '../state/routeLines';
import { leadsToMeeting, walksToMeeting } from '../state/walk';
import type { Home } from '../useHome';
import { EarlyLooks } from './EarlyLooks';

interface Props {
  home: Home;
  /** How much of the map is covered at its edges. */
  padding?: { top: number; right: number; bottom: number; left: number };
  /** Set by the map. Tells where on it a vehicle is drawn. */
  pointRef?: RefObject<VehiclePoint | null>;
  /** Set by the map. Tells which point is in its middle. */
  middleRef?: RefObject<MapMiddle | null>;
  /** Set while a seat is being requested. The map then only shows what concerns that vehicle. */
  quick?: QuickState;
}

const NO_PADDING = { top: 0, right: 0, bottom: 0, left: 0 };
const WALK_COLORS = { light: '#087F72', dark: '#5EEAD4' };

/**
 * The passenger, the vehicles with their lines, and the walk to them. This file imports the map's
 * code, so load it lazily.
 */
export default function HomeMap(props: Props) {
  const { home, quick } = props;
  const { asked, camera, clearSelection, selectUnit } = home;
  const { mode } = useKeltoTheme();
  const { followedUnit, location, position, ride, selectedUnit, shown } = home;
  const { accessPoint, isOutsideCorridor, walkingLine } = shown;
  const followRef = useRef<FollowVehicle | null>(null);
  const [follow] = useState(() => (point: Coordinates) => followRef.current?.(point));
  const units = quick ? home.units : home.visibleUnits;
  const askedId = home.choices.quick?.unitId;
  const shownUnits = quick ? units.filter(({ id }) => id === askedId) : units;
  const favoriteDrivers = useMemo(
    () => new Set(identifiedRows(asked.favorites.data).map(({ id }) => id)),
    [asked.favorites.data],
  );
  const lines = quick ? [quickLine(home, quick)] : home.lines;
  const showsAccess = !quick || quick.isAccessOnPath;
  const hasPin = isOutsideCorridor || walksToMeeting(ride);
  const isFree = followedUnit === undefined;
  return (
    <MapView
      style={{ flex: 1 }}
      initialRegion={camera.command}
      cameraCommand={camera.command}
      mapPadding={props.padding ?? NO_PADDING}
      scrollEnabled={isFree}
      zoomEnabled={isFree}
      rotateEnabled={isFree}
      pitchEnabled={false}
      accessibilityLabel="Mapa de tu trayecto"
      vehiclePointRef={props.pointRef}
      middleRef={props.middleRef}
      vehicleFollowRef={followRef}
      followVehicleId={followedUnit?.id}
      followCoordinate={followedUnit && placeOf(followedUnit)}
      onRegionChangeComplete={camera.settled}
      onPress={quick ? undefined : clearSelection}
    >
      {lines.map(({ id, color, points }) => (
        <Polyline key={id} coordinates={points} strokeColor={color} strokeWidth={quick ? 6 : 5} />
      ))}
      {!ride && showsAccess && walkingLine.length > 1 && (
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
      {shownUnits.map((unit) => (
        <HomeVehicle
          key={unit.id}
          unit={unit}
          favorite={favoriteDrivers.has(unit.driverId)}
          selected={quick !== undefined || unit.id === selectedUnit?.id}
          isFollowed={unit.id === followedUnit?.id}
          onFollowPoint={follow}
          onSelect={quick ? nothing : selectUnit}
          onClear={clearSelection}
        />
      ))}
      {units.length > 0 && (
        <EarlyLooks look={() => void asked.flows.refetch({ cancelRefetch: false })} />
      )}
      {accessPoint && hasPin && showsAccess && (
        <Marker
          markerKind="stop"
          title={leadsToMeeting(ride) ? 'Tu punto de encuentro' : 'Acceso aproximado al trayecto'}
          coordinate={accessPoint}
          anchor={{ x: 0.5, y: 1 }}
          zIndex={80}
        >
          <KeltoMapPin variant="pickup" compact />
        </Marker>
      )}
    </MapView>
  );
}

const nothing = () => {};

const quickLine = ({ shown, choices, demo }: Home, { path }: QuickState): RouteLine => ({
  id: 'quick',
  color: routeColor((choices.quick?.demo ? demo?.session.route : shown.route)?.color),
  points: path,
});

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
