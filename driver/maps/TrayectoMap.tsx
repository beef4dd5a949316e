import type { LatLng, MapRegion } from '@/driver/dispatch/trayectos/lines';

import KeltoNativeMap, { Marker, Polyline } from './KeltoNativeMap';

interface Props {
  region: MapRegion;
  line: LatLng[];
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
