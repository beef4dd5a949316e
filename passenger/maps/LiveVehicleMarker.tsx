import { memo, useContext, useEffect, useRef, useState } from 'react';

import { colors } from '@/core/theme/passengerTheme';
import type { MarkerCommands } from '@/device/map/types';
import { type Coordinates, placeOf } from '@/domain/coordinates';
import type { TrackedUnit } from '@/domain/corridors';

import { Marker } from './Marker';
import { ShownAreaContext } from './shownArea';
import type { TrackingSignal } from './trackingSignal';
import { useTrackingSignal } from './useTrackingSignal';
import { createVehicleMotion, type MovingUnit } from './vehicleMotion';

export const SIGNAL_COLORS: Record<TrackingSignal, string> = {
  LIVE: colors.green,
  STALE: colors.warning,
  OFFLINE_SIGNAL: colors.danger,
  NO_SIGNAL: colors.danger,
};

/**
 * The fields of a vehicle that its marker needs. All but the position are optional, as old records
 * lack some.
 */
export type LiveUnit = MovingUnit &
  Partial<Pick<TrackedUnit, 'code' | 'plate' | 'routeCode'>> & {
    status?: string;
    signal?: string;
    route?: { code?: string } | string | null;
  };

interface Props {
  unit: LiveUnit;
  routeCode?: string;
  selected?: boolean;
  favorite?: boolean;
  small?: boolean;
  /** For the followed vehicle only. Called with every position that the marker shows. */
  onFollowPoint?: (point: Coordinates) => void;
  onPress?: () => void;
  title?: string;
  suppressCallout?: boolean;
  zIndex?: number;
}

/**
 * A vehicle that glides from report to report. In between, the map moves its marker without
 * rendering any component again.
 */
export const LiveVehicleMarker = memo(function LiveVehicleMarker({
  unit,
  routeCode,
  selected = false,
  favorite = false,
  small,
  onFollowPoint,
  onPress,
  title,
  suppressCallout = false,
  zIndex,
}: Props) {
  const signal = useTrackingSignal(unit);
  const marker = useRef<MarkerCommands>(null);
  const area = useContext(ShownAreaContext);
  const follow = useRef(onFollowPoint);
  const [motion] = useState(() => {
    let sent = { position: placeOf(unit), heading: NaN };
    return createVehicleMotion(unit, (position, heading, isLast) => {
      const isTurn = heading !== sent.heading;
      // Skip moves that nobody would see, except for turns and the last one.
      if (isLast || follow.current || isTurn || area.showsMove(sent.position, position)) {
        marker.current?.moveTo(position, heading);
        sent = { position, heading };
      }
      follow.current?.(position);
    });
  });
  const [start] = useState(() => ({ place: motion.shown(), heading: motion.heading() }));

  useEffect(() => {
    if (onFollowPoint && !follow.current) onFollowPoint(motion.shown());
    follow.current = onFollowPoint;
  }, [motion, onFollowPoint]);
  useEffect(() => motion.report(unit), [motion, unit]);
  useEffect(() => motion.stop, [motion]);

  const name = title || unit.code || unit.plate || 'Unidad Kelto';
  const route = typeof unit.route === 'object' ? unit.route?.code : '';
  return (
    <Marker
      ref={marker}
      markerKind="vehicle"
      coordinate={start.place}
      vehicleHeading={start.heading}
      routeCode={
        unit.code?.startsWith('DEMO-')
          ? 'DEMO'
          : routeCode || unit.routeCode || route || unit.code || ''
      }
      signalColor={SIGNAL_COLORS[signal]}
      selected={selected}
      favorite={favorite}
      small={small}
      title={suppressCallout ? undefined : name}
      accessibilityLabel={name}
      onPress={onPress}
      zIndex={zIndex}
    />
  );
});
