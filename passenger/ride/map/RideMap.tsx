import { memo, useRef, useState } from 'react';
import { StyleSheet } from 'react-native';

import { useColors } from '@/core/theme/passengerTheme';
import { PROVIDER_GOOGLE, type Region } from '@/device/map/types';
import { type Coordinates, placeOf } from '@/domain/coordinates';
import { KeltoMapPin } from '@/passenger/maps/KeltoMapPin';
import { LiveVehicleMarker } from '@/passenger/maps/LiveVehicleMarker';
import { MapView } from '@/passenger/maps/MapView';
import { Marker } from '@/passenger/maps/Marker';
import { Polyline } from '@/passenger/maps/Polyline';
import type { FollowVehicle } from '@/passenger/maps/useMapCamera';
import type { ShownUnit } from '@/passenger/trayectos/tracking/shownUnits';

import { StopPin } from './StopPin';

interface Props {
  /** The height that texts cover at the top of the map, in pixels. */
  coveredTop: number;
  region: Region;
  /** Each new object moves the camera to its region. */
  command: Region | null;
  line: readonly Coordinates[];
  lineColor: string;
  /** `passenger`, `walkPath` and `pickup` are missing once the passenger is aboard. */
  passenger?: Coordinates;
  walkPath?: readonly Coordinates[];
  /** The meeting point. Missing if the passenger asked for the ride there and hasn't left. */
  pickup?: Coordinates;
  isWalking: boolean;
  stop?: Coordinates;
  units: readonly ShownUnit[];
  assignedId?: string;
  priorityId?: string;
  selectedId?: string;
  followed?: ShownUnit;
  onSelect: (id: string) => void;
  onDrag: () => void;
}

const PIN_TIP = { x: 0.5, y: 0.9 };

/** Screens load this file lazily, because it imports the map's code. */
export default memo(function RideMap(props: Props) {
  const { command, passenger, walkPath, pickup, stop, followed, priorityId, selectedId } = props;
  const { blueText } = useColors();
  const follow = useRef<FollowVehicle>(null);
  const [onFollowPoint] = useState(() => (point: Coordinates) => follow.current?.(point));
  return (
    <MapView
      provider={PROVIDER_GOOGLE}
      style={StyleSheet.absoluteFill}
      accessibilityLabel="Mapa de tu viaje"
      initialRegion={command ?? props.region}
      cameraCommand={command}
      mapPadding={{ top: props.coveredTop, right: 20, bottom: 20, left: 20 }}
      followVehicleId={followed?.id}
      followCoordinate={followed && placeOf(followed)}
      vehicleFollowRef={follow}
      showsUserLocation={false}
      showsMyLocationButton={false}
      pitchEnabled={false}
      onPanDrag={props.onDrag}
    >
      <Polyline coordinates={[...props.line]} strokeColor={props.lineColor} strokeWidth={5} />
      {passenger && (
        <Marker
          markerKind="user"
          title="Tu ubicación"
          coordinate={passenger}
          walkingMotion={props.isWalking}
        />
      )}
      {walkPath && <Polyline coordinates={[...walkPath]} strokeColor={blueText} strokeWidth={4} />}
      {stop && (
        <Marker markerKind="stop" title="Tu parada" coordinate={stop} tracksViewChanges={false}>
          <StopPin />
        </Marker>
      )}
      {pickup && (
        <Marker
          markerKind="stop"
          title="Tu recogida"
          coordinate={pickup}
          anchor={PIN_TIP}
          tracksViewChanges={false}
        >
          <KeltoMapPin variant="pickup" compact />
        </Marker>
      )}
      {props.units.map((unit) => (
        <RideVehicle
          key={unit.id}
          unit={unit}
          role={unit.id !== priorityId ? '' : props.assignedId ? 'asignado' : 'solicitado'}
          isSelected={unit.id === selectedId}
          onFollowPoint={unit.id === followed?.id ? onFollowPoint : undefined}
          onSelect={props.onSelect}
        />
      ))}
    </MapView>
  );
});

interface VehicleProps {
  unit: ShownUnit;
  /**
   * Whether the vehicle has accepted the ride or is the one it was requested from. "" for all
   * others.
   */
  role: '' | 'asignado' | 'solicitado';
  isSelected: boolean;
  onFollowPoint?: (point: Coordinates) => void;
  onSelect: (id: string) => void;
}

const RideVehicle = memo(function RideVehicle(props: VehicleProps) {
  const { unit, role, isSelected, onFollowPoint, onSelect } = props;
  const [select] = useState(() => () => onSelect(unit.id));
  const { driverName, code } = unit;
  return (
    <LiveVehicleMarker
      unit={unit}
      selected={role !== '' || isSelected}
      title={role ? `KELTO ${role} · ${driverName || code || 'Unidad'}` : driverName || 'KELTO'}
      zIndex={role ? 110 : undefined}
      onFollowPoint={onFollowPoint}
      onPress={select}
    />
  );
});
