import { useRef, useState } from 'react';

import type { Region } from '@/device/map/types';
import type { Coordinates } from '@/domain/coordinates';
import { regionForPath } from '@/passenger/maps/mapRegions';

import { regionFor, UNKNOWN_PLACE } from './state/passengerPlace';

/** Decides what the map shows. It stays with the passenger until they look elsewhere. */
export function useHomeCamera() {
  const [command, setCommand] = useState<Region>(() => regionFor(UNKNOWN_PLACE.position));
  /** What the map really shows, even after the passenger has moved it by hand. */
  const shown = useRef(command);
  const [moves] = useState(() =>
    createMoves(
      (region) => {
        shown.current = region;
        setCommand(region);
      },
      () => shown.current,
    ),
  );
  const [hand] = useState(() => ({
    /** Lets the next map begin where this one is. */
    keep: () => setCommand({ ...shown.current }),
    /**
     * Only moves by hand count, since a map turns a command into a region that depends on its size.
     */
    settled(region: Region, { isGesture }: { isGesture: boolean }) {
      if (isGesture && Object.values(region).every(Number.isFinite)) shown.current = region;
    },
  }));
  return { command, shown, ...moves, ...hand };
}

const isIn = (place: Coordinates, region: Region): boolean =>
  Math.abs(place.latitude - region.latitude) <= region.latitudeDelta / 2 &&
  Math.abs(place.longitude - region.longitude) <= region.longitudeDelta / 2;

/**
 * The map goes along with the passenger once they have been outside it for this long. The phone
 * corrects a single wrong position sooner.
 */
const OUTSIDE_MS = 6000;

/**
 * The moves of the home's map. The automatic ones depend on what the passenger last asked to see.
 */
export function createMoves(move: (region: Region) => void, shown: () => Region) {
  let focus: 'passenger' | 'access' | 'elsewhere' = 'passenger';
  let isAccessDue = false;
  let hasMadeRoom = false;
  let framedWay = '';
  /** Where the passenger was when the map last showed them. */
  let lastPlace: Coordinates | undefined;
  const outside = {} as { position: Coordinates; timer?: ReturnType<typeof setTimeout> };

  function look(at: typeof focus, region?: Region | null) {
    focus = at;
    isAccessDue = false;
    if (region) move(region);
  }
  function goAlong(position: Coordinates, region = regionFor(position)) {
    if (focus === 'elsewhere') return;
    lastPlace = position;
    move(region);
    // The walk from here is a different one.
    isAccessDue = focus === 'access';
  }
  /**
   * If the map no longer shows the place that the passenger has left either, they have moved it to
   * look at something else.
   */
  const hasLeft = (position: Coordinates) =>
    lastPlace !== undefined && isIn(lastPlace, shown()) && !isIn(position, shown());
  return {
    goAlong,
    /**
     * Must be called with each position, or with null while the map needn't follow the passenger. It
     * goes along with them a moment after they have left it.
     */
    accompany(position: Coordinates | null) {
      if (position && isIn(position, shown())) lastPlace = position;
      else if (position && hasLeft(position)) {
        outside.position = position;
        outside.timer ??= setTimeout(() => {
          outside.timer = undefined;
          if (!hasLeft(outside.position)) return;
          // Keep the zoom, which may be the passenger's own.
          goAlong(outside.position, { ...shown(), ...outside.position });
        }, OUTSIDE_MS);
        return;
      }
      clearTimeout(outside.timer);
      outside.timer = undefined;
    },
    /** Without a position, the map stays where it is until there is one. */
    follow(position?: Coordinates) {
      lastPlace = position ?? lastPlace;
      look('passenger', position && regionFor(position));
    },
    show: (region: Region) => look('elsewhere', region),

    /** When the home opens, also shows the next vehicle, however far away it is. */
    makeRoom(position: Coordinates, vehicle: Coordinates) {
      if (focus !== 'passenger' || hasMadeRoom) return;
      hasMadeRoom = true;
      move(regionForPath([position, vehicle]));
    },

    /** Shows the walk to the trayecto, or `meanwhile` until the walk is known. */
    showAccess(access: Region | null, meanwhile?: Region | null) {
      look('access', access ?? meanwhile);
      isAccessDue = !access;
    },
    /**
     * Another direction has another walk. If the map shows the walk, it will show the new one as
     * soon as that is known.
     */
    awaitAccess() {
      isAccessDue = focus === 'access';
    },
    frameAccess(access: () => Region | null) {
      const region = isAccessDue ? access() : null;
      if (region) look('access', region);
    },

    /** Shows a whole line once: that of a trayecto, or of one direction in a trial run. */
    frameWay(way: string, region: () => Region | null) {
      if (focus !== 'passenger' || way === framedWay) return;
      framedWay = way;
      const all = region();
      if (all) move(all);
    },
  };
}
