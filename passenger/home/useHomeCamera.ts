import { useRef, useState } from 'react';

import type { Region } from '@/device/map/types';
import type { Coordinates } from '@/domain/coordinates';
import { regionForPath } from '@/passenger/maps/mapRegions';

import { regionFor, UNKNOWN_PLACE } from './state/passengerPlace';

/** What the map is told to show. It keeps to the passenger until somebody looks elsewhere. */
export function useHomeCamera() {
  const [command, setCommand] = useState<Region>(() => regionFor(UNKNOWN_PLACE.position));
  /** What the map really shows, also after a hand has moved it. */
  const shown = useRef(command);
  const [moves] = useState(() =>
    createMoves((region) => {
      shown.current = region;
      setCommand(region);
    }),
  );
  const [hand] = useState(() => ({
    /** The next map begins where this one is. */
    keep: () => setCommand({ ...shown.current }),
    /** Only a hand's moves count: what a map makes of a command depends on its size. */
    settled(region: Region, { isGesture }: { isGesture: boolean }) {
      if (isGesture && Object.values(region).every(Number.isFinite)) shown.current = region;
    },
  }));
  return { command, shown, ...moves, ...hand };
}

/** The moves of the home's map. Those that nobody asks for depend on what was asked for last. */
export function createMoves(move: (region: Region) => void) {
  let focus: 'passenger' | 'access' | 'elsewhere' = 'passenger';
  let isAccessDue = false;
  let hasMadeRoom = false;
  let framedWay = '';

  function look(at: typeof focus, region?: Region | null) {
    focus = at;
    isAccessDue = false;
    if (region) move(region);
  }
  return {
    goAlong(position: Coordinates) {
      if (focus === 'elsewhere') return;
      move(regionFor(position));
      // The walk from here is another one.
      isAccessDue = focus === 'access';
    },
    /** Without a position the map stays where it is until there is one. */
    follow: (position?: Coordinates) => look('passenger', position && regionFor(position)),
    show: (region: Region) => look('elsewhere', region),

    /** Who opens the home sees at once who is coming, however far away. */
    makeRoom(position: Coordinates, vehicle: Coordinates) {
      if (focus !== 'passenger' || hasMadeRoom) return;
      hasMadeRoom = true;
      move(regionForPath([position, vehicle]));
    },

    /** The walk to the corridor, or something else until it is known. */
    showAccess(access: Region | null, meanwhile?: Region | null) {
      look('access', access ?? meanwhile);
      isAccessDue = !access;
    },
    /** Another direction has another access: who looks at the walk sees the new one when it is there. */
    awaitAccess() {
      isAccessDue = focus === 'access';
    },
    frameAccess(access: () => Region | null) {
      const region = isAccessDue ? access() : null;
      if (region) look('access', region);
    },

    /** Shows a whole way once: that of a route, or of a trial run in one direction. */
    frameWay(way: string, region: () => Region | null) {
      if (focus !== 'passenger' || way === framedWay) return;
      framedWay = way;
      const all = region();
      if (all) move(all);
    },
  };
}
