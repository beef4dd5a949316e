import KeltoNativeMap, { Marker, Polyline } from './KeltoNativeMap';
import type { TrayectoMapProps } from './TrayectoMapModal';

export default function TrayectoMap({ region, line, origin, destination }: TrayectoMapProps) {
  const [first] = line;
  const last = line.at(-1);
  return (
    <KeltoNativeMap style={{ flex: 1 }} initialRegion={region}>
      <Polyline coordinates={line} strokeWidth={6} strokeColor="#2563EB" />
      {first && <Marker identifier="pickup-trayecto" coordinate={first} title={origin} />}
      {last && <Marker identifier="dropoff-trayecto" coordinate={last} title={destination} />}
    </KeltoNativeMap>
  );
}
