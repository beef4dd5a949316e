import { Polyline } from '@/device/map';
import type { TrayectoMapProps } from '@/driver/maps/TrayectoMapModal';

import { MapFrame } from './MapFrame';
import { PlaceMark } from './PlaceMark';

/** A trayecto's line between its ends, as large as the map allows. */
export default function TrayectoMap({ region, line, origin, destination }: TrayectoMapProps) {
  const [first] = line;
  const last = line.at(-1);
  return (
    <MapFrame initialRegion={region}>
      <Polyline coordinates={line} strokeColor="#2563EB" strokeWidth={6} zIndex={20} />
      {first && (
        <PlaceMark
          kind="pickup"
          at={{ lat: first.latitude, lng: first.longitude }}
          label={numberOf(origin) ?? 'P'}
          title={origin}
        />
      )}
      {last && (
        <PlaceMark
          kind="dropoff"
          at={{ lat: last.latitude, lng: last.longitude }}
          label={numberOf(destination) ?? 'D'}
          title={destination}
        />
      )}
    </MapFrame>
  );
}

/** Places are often known by it: "7.ª Calle". */
const numberOf = (place: string) => /^\s*(\d+)/.exec(place)?.[1];
