import { memo, useDeferredValue } from 'react';

import { keepLast } from '@/core/tools/keepLast';
import { placeOf } from '@/domain/coordinates';
import type { Point } from '@/domain/geometry';
import { officialRouteColor } from '@/driver/dispatch/trayectos/lines';
import {
  physicalStops,
  seatFigures,
  stopNoticePassengers,
  stopOnward,
} from '@/driver/journey/figures';
import type { OperationStop } from '@/driver/journey/readJourney';

import { corridorPoints } from '../gate';
import { KeltoOperationMap, type KeltoOperationMapProps } from '../map/KeltoOperationMap';
import type { OperationFix, OperationState } from '../state';
import { useActions, useOperation } from './operationContext';

const OperationMap = memo(KeltoOperationMap);

type Covered = Pick<KeltoOperationMapProps, 'topOverlayHeight' | 'bottomOverlayHeight'>;

/**
 * Passes the map what it draws. It is the page's only component that renders again with each
 * position.
 */
export function MapLayer(covered: Covered) {
  const { openOffer, onNavigationArrival, complainOfMap, forgiveMap, complainOfWay } = useActions();
  // Rendering a dozen offers takes long, so defer it to let touches through first.
  const inputs = useDeferredValue(useOperation(mapInputs));
  return (
    <OperationMap
      {...inputs}
      {...covered}
      onCandidatePress={openOffer}
      onNavigationArrival={onNavigationArrival}
      onNavigationError={complainOfMap}
      onNavigationReady={forgiveMap}
      onWayRefused={complainOfWay}
    />
  );
}

const line = keepLast((points: readonly Point[]) => points.map(placeOf));
const place = keepLast((fix: OperationFix | null) => {
  if (!fix) return null;
  const { lat, lng, ...reading } = fix;
  return { ...reading, ...placeOf({ lat, lng }) };
});
const marks = keepLast((passengers: ReturnType<typeof stopNoticePassengers>) =>
  passengers.flatMap(({ notice, passengerName }) =>
    notice.point
      ? [
          {
            id: notice.id,
            lat: notice.point.lat,
            lng: notice.point.lng,
            label: passengerName || 'Pasajero',
          },
        ]
      : [],
  ),
);

/** The map only marks the first stop. */
const stopsFrom = keepLast((first: OperationStop | null, stops: readonly OperationStop[]) =>
  first ? [first] : stops,
);

const mapInputs = (state: OperationState) => ({
  location: place(state.fix),
  corridorPoints: line(corridorPoints(state)),
  routeColor: officialRouteColor(state.operation?.unit.route?.color),
  navigationPlan: state.journey?.navigationPlan ?? null,
  stops: stopsFrom(stopOnward(state), physicalStops(state)),
  stopNotices: marks(stopNoticePassengers(state)),
  candidates: state.candidates,
  manualFull: seatFigures(state).manualFull,
});
