import { memo } from 'react';

import { metersBetween } from '@/domain/coordinates';
import { routeColor } from '@/passenger/kit/routeColors';
import { RouteTimeline } from '@/passenger/trayectos/timeline/RouteTimeline';

import type { Home } from './useHome';

interface Props {
  home: Home;
  integrated?: boolean;
}

/** The vehicles of the shown direction, before and after the place where the passenger gets on. */
export const HomeTimeline = memo(function HomeTimeline({ home, integrated }: Props) {
  const { route, direction, directions, approachArrivals } = home.shown;
  return (
    <RouteTimeline
      integrated={integrated}
      origin={home.boardsAt}
      awayMeters={metersBetween(home.position, home.boardsAt)}
      units={home.timelineUnits}
      isAsking={home.asked.flows.isPending}
      isLocating={home.isLocating}
      locationReady={home.isLocated}
      publishedRoute={route}
      publishedDirection={direction}
      preferredTargetZoneId={direction?.targetZoneId}
      directionControlled
      onChangeDirection={directions.length > 1 && !home.ride ? home.changeDirection : undefined}
      arrivals={approachArrivals}
      lineColor={route && routeColor(route.color)}
      showPopover={false}
      selectedId={home.choices.unitId}
      fetchingId={home.fetchingId}
      onSelect={home.selectOnTimeline}
      onClear={home.clearSelection}
      onLocate={home.center}
    />
  );
});
