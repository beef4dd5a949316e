import { memo, useDeferredValue, useState } from 'react';

import type { Region } from '@/device/map/types';
import { KeltoMapPin } from '@/passenger/maps/KeltoMapPin';
import { LiveVehicleMarker } from '@/passenger/maps/LiveVehicleMarker';
import { MapView } from '@/passenger/maps/MapView';
import { Marker } from '@/passenger/maps/Marker';
import { Polyline } from '@/passenger/maps/Polyline';
import { useKeltoTheme } from '@/passenger/shell/KeltoThemeProvider';

import type { HomeUnit } from '../state/fleet';
import type { HomeState } from '../state/homeState';

interface Props {
  home: Pick<
    HomeState,
    'line' | 'location' | 'position' | 'ride' | 'selectedUnit' | 'shown' | 'visibleUnits'
  >;
  camera: Region;
  onSelect: (unitId: string) => void;
  onPress: () => void;
}

const PADDING = { top: 54, right: 20, bottom: 28, left: 28 };
const WALK_COLORS = { light: '#087F72', dark: '#5EEAD4' };

/** The passenger, the way of the vehicles and how to get to it. It brings the map along: load it late. */
export default function HomeMap({ home, camera, onSelect, onPress }: Props) {
  const { mode } = useKeltoTheme();
  const { line, location, position, ride, selectedUnit, shown } = home;
  const { access, isOutsideCorridor, walkingLine } = shown;
  // A finger never waits for the news of all vehicles.
  const units = useDeferredValue(home.visibleUnits);
  return (
    <MapView
      style={{ flex: 1 }}
      initialRegion={camera}
      cameraCommand={camera}
      mapPadding={PADDING}
      pitchEnabled={false}
      accessibilityLabel="Mapa de tu trayecto"
      onPress={onPress}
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
          selected={unit.id === selectedUnit?.id}
          onSelect={onSelect}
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

interface VehicleProps {
  unit: HomeUnit;
  selected: boolean;
  onSelect: (id: string) => void;
}

const HomeVehicle = memo(function HomeVehicle({ unit, selected, onSelect }: VehicleProps) {
  const [select] = useState(() => () => onSelect(unit.id));
  return (
    <LiveVehicleMarker
      unit={unit}
      selected={selected}
      suppressCallout
      zIndex={selected ? 110 : 70}
      onPress={select}
    />
  );
});
