import { memo, useState } from 'react';

import type { Coordinates } from '@/domain/coordinates';
import { LiveVehicleMarker } from '@/passenger/maps/LiveVehicleMarker';

import type { ShownUnit } from './tracking/shownUnits';
import type { TrackingChannel } from './tracking/trackingChannel';
import { routeOf } from './tracking/unitLabels';
import { useLatestUnit } from './tracking/useRouteTracking';

interface Props {
  unit: ShownUnit;
  channel: TrackingChannel;
  selected?: boolean;
  small?: boolean;
  /** Without it, the vehicle can't be tapped. */
  onSelect?: (id: string) => void;
  onFollowPoint?: (point: Coordinates) => void;
}

/**
 * A vehicle on a map. It follows the channel by itself, so the map's screen needn't be rendered
 * again.
 */
export const TrackedVehicle = memo(function TrackedVehicle(props: Props) {
  const { unit, channel, selected, small, onSelect, onFollowPoint } = props;
  const latest = useLatestUnit(channel, unit);
  const [press] = useState(() => (select: Props['onSelect']) => () => select?.(unit.id));
  return (
    <LiveVehicleMarker
      unit={latest}
      routeCode={routeOf(latest)?.code}
      selected={selected}
      small={small}
      favorite={latest.isFavorite}
      onPress={onSelect && press(onSelect)}
      onFollowPoint={onFollowPoint}
    />
  );
});
