import { type RefObject, useEffect, useRef } from 'react';

import type { MapCommands, Region, ScreenPoint } from '@/device/map/types';
import type { Coordinates } from '@/domain/coordinates';

import { safeRegion, validCoordinate } from './mapRegions';

/** Where on the map's view a vehicle is drawn, or null while there is no map. */
export type VehiclePoint = (id: string, coordinate: Coordinates) => Promise<ScreenPoint | null>;
/** The point in the middle of the map right now, even while the map is moving. */
export type MapMiddle = () => Promise<Coordinates | null>;
export type FollowVehicle = (center: Coordinates) => void;

export interface CameraProps {
  /** Each new object moves the camera to its region, even if the numbers are the same. */
  cameraCommand?: Region | null;
  /** Set by the map for as long as it exists. */
  vehiclePointRef?: RefObject<VehiclePoint | null>;
  /** Set by the map for as long as it exists. */
  middleRef?: RefObject<MapMiddle | null>;
  followVehicleId?: string | null;
  /** The last known place of the followed vehicle. */
  followCoordinate?: Coordinates | null;
  /**
   * Set while a vehicle is followed. Call it with every position that the vehicle's marker shows.
   */
  vehicleFollowRef?: RefObject<FollowVehicle | null>;
}

const CAMERA_MS = 280;

export function useMapCamera(map: RefObject<MapCommands | null>, props: CameraProps) {
  const { cameraCommand, vehiclePointRef, middleRef, followVehicleId } = props;
  const { followCoordinate, vehicleFollowRef } = props;
  const latest = useRef(props);
  latest.current = props;
  const camera = useRef({
    isReady: false,
    // Treat the first command as applied: the map starts at its `initialRegion` instead.
    applied: cameraCommand,
    point: null as Coordinates | null,
    /** Whether the user has moved the map since the last command. */
    isTouched: false,
  }).current;

  const operations = useRef({
    applyCommand() {
      const { cameraCommand: command, followVehicleId: followed } = latest.current;
      if (!camera.isReady || !command || command === camera.applied) return;
      try {
        map.current?.animateToRegion(safeRegion(command), followed ? 0 : CAMERA_MS);
        camera.applied = command;
        camera.isTouched = false;
      } catch (error) {
        console.warn('[KELTO passenger map] camera command', error);
      }
    },
    follow(center: Coordinates | null) {
      const valid = validCoordinate(center);
      if (!latest.current.followVehicleId || !valid) return;
      camera.point = valid;
      if (!camera.isReady) return;
      try {
        map.current?.setCenter(valid);
      } catch (error) {
        console.warn('[KELTO passenger map] follow camera', error);
      }
    },
    /**
     * Repeats the last command for the part of the map that is visible now, unless the user has
     * moved the map.
     */
    reframe() {
      if (latest.current.followVehicleId) return operations.follow(camera.point);
      if (!camera.applied || camera.isTouched) return undefined;
      camera.applied = null;
      return operations.applyCommand();
    },
    async pointOf(id: string, coordinate: Coordinates) {
      if (!camera.isReady || !map.current) return null;
      const isFollowed = id === latest.current.followVehicleId;
      const place = (isFollowed && camera.point) || coordinate;
      return map.current.pointFor(place).catch(() => null);
    },
    async middle() {
      if (!camera.isReady || !map.current) return null;
      const place = await map.current.camera().catch(() => null);
      return place && validCoordinate(place.target);
    },
  }).current;

  useEffect(() => {
    camera.point = latest.current.followCoordinate ?? null;
  }, [camera, followVehicleId]);
  useEffect(() => {
    if (!camera.isReady) camera.point = followCoordinate ?? null;
  });

  useEffect(() => operations.applyCommand(), [operations, cameraCommand, followVehicleId]);

  useEffect(() => {
    if (!vehicleFollowRef || !followVehicleId) return undefined;
    const { follow } = operations;
    vehicleFollowRef.current = follow;
    follow(camera.point);
    return () => {
      if (vehicleFollowRef.current === follow) vehicleFollowRef.current = null;
    };
  }, [camera, operations, vehicleFollowRef, followVehicleId]);

  useEffect(() => fill(vehiclePointRef, operations.pointOf), [operations, vehiclePointRef]);
  useEffect(() => fill(middleRef, operations.middle), [operations, middleRef]);

  return {
    ready() {
      // Android draws the map again when its tab reappears, where it was when the tab was hidden.
      if (camera.isReady) operations.reframe();
      camera.isReady = true;
      operations.applyCommand();
      operations.follow(camera.point);
    },
    lost() {
      camera.isReady = false;
    },
    touched() {
      camera.isTouched = true;
    },
    reframe: operations.reframe,
  };
}

function fill<Answer>(ref: RefObject<Answer | null> | undefined, answer: Answer) {
  if (!ref) return undefined;
  ref.current = answer;
  return () => {
    if (ref.current === answer) ref.current = null;
  };
}
