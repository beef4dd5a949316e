import { useRef, useState } from 'react';

import type { Region } from '@/device/map/types';
import type { Coordinates } from '@/passenger/maps/coordinates';
import { regionForPath } from '@/passenger/maps/mapRegions';

import { regionFor, UNKNOWN_PLACE } from './state/passengerPlace';

/** What the map is told to show. It keeps to the passenger until somebody looks elsewhere. */
export function useHomeCamera() {
  const [command, setCommand] = useState<Region>(() => regionFor(UNKNOWN_PLACE.position));
  /** What the map really shows, also after a hand has moved it. */
  const shown = useRef(command);
  const [moves] = useState(() => {
    let isFollowing = true;
    let hasMadeRoom = false;
    function move(region: Region) {
      shown.current = region;
      setCommand(region);
    }
    const goAlong = (position: Coordinates) => {
      if (isFollowing) move(regionFor(position));
    };
    return {
      goAlong,
      follow(position: Coordinates) {
        isFollowing = true;
        goAlong(position);
      },
      /** Who opens the home sees at once who is coming, however far away. */
      makeRoom(position: Coordinates, vehicle: Coordinates) {
        if (!isFollowing || hasMadeRoom) return;
        hasMadeRoom = true;
        move(regionForPath([position, vehicle]));
      },
      show(region: Region) {
        isFollowing = false;
        move(region);
      },
      /** The next map begins where this one is. */
      keep: () => setCommand({ ...shown.current }),
      /** Only a hand's moves count: what a map makes of a command depends on its size. */
      settled(region: Region, { isGesture }: { isGesture: boolean }) {
        if (isGesture && Object.values(region).every(Number.isFinite)) shown.current = region;
      },
    };
  });
  return { command, shown, ...moves };
}
