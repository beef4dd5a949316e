import type { Region } from '@/device/map/types';
import type { Coordinates } from '@/domain/coordinates';

import KeltoNativeMap, { Marker, Polyline } from './KeltoNativeMap';

interface Props {
  region: Region;
  line: Coordinates[];
  origin: string;
  destination: string;
}

export default function TrayectoMap({ region, line, origin, destination }: Props) {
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
