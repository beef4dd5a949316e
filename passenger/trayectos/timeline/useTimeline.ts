import { useMemo, useState } from 'react';

import type { Coordinates } from '@/domain/coordinates';
import type { PublishedDirection, PublishedRoute } from '@/domain/corridors';

import type { ShownUnit } from '../tracking/shownUnits';
import { useScreenClock } from '../tracking/useScreenClock';
import { directedPath } from './directedPaths';
import { timelinePublishedUnits } from './directions';
import { buildPublishedTimelineGroup, buildTimelineGroups } from './timelineGroups';
import {
  placeTimelineVehicles,
  timelineCenterX,
  timelineFraction,
  timelineVehiclesOverlap,
} from './timelinePlaces';

export interface TimelineSource {
  /** Where the passenger is or gets on. The access to each path is the place nearest to it. */
  origin: Coordinates;
  units: readonly ShownUnit[];
  /** Whether `origin` comes from a fresh fix. Without one, no vehicle is shown. */
  locationReady: boolean;
  publishedRoute?: Pick<PublishedRoute, 'id' | 'code' | 'directions'>;
  publishedDirection?: PublishedDirection;
  preferredTargetZoneId?: string;
  /** Whether the caller decides which direction is shown. */
  directionControlled?: boolean;
}

/** Chooses the group of vehicles that the panel shows, and places them on a track of this width. */
export function useTimeline(source: TimelineSource, width: number) {
  const { units, locationReady, publishedRoute: route, publishedDirection: direction } = source;
  const { preferredTargetZoneId, directionControlled = false } = source;
  const { latitude, longitude } = source.origin;
  const now = useScreenClock();
  const [chosenId, setChosenId] = useState('');

  const published = useMemo(() => timelinePublishedUnits(units, route), [units, route]);
  const groups = useMemo(
    () => (locationReady ? buildTimelineGroups({ latitude, longitude }, published, now) : []),
    [locationReady, latitude, longitude, published, now],
  );
  const shownDirection = useMemo(
    () =>
      locationReady && route && direction
        ? buildPublishedTimelineGroup({ latitude, longitude }, units, route, direction, now)
        : undefined,
    [locationReady, latitude, longitude, units, route, direction, now],
  );

  function ownChoice() {
    const preferred = published
      .filter(({ targetZoneId }) => targetZoneId && targetZoneId === preferredTargetZoneId)
      .map((unit) => directedPath(unit)?.key);
    return (
      groups.find(({ id }) => id === chosenId) ?? groups.find(({ id }) => preferred.includes(id))
    );
  }
  const group = shownDirection ?? (directionControlled ? undefined : ownChoice()) ?? groups[0];

  const placed = useMemo(() => {
    if (!group) return [];
    const { vehicles, beforeMeters, afterMeters } = group;
    return placeTimelineVehicles(vehicles, width, (meters) =>
      timelineFraction(meters, beforeMeters, afterMeters),
    );
  }, [group, width]);

  const senses = { IDA: 'Ida', VUELTA: 'Vuelta' };
  const toward = direction?.toward && `Hacia ${direction.toward}`;
  return {
    group,
    placed,
    accessX: group
      ? timelineCenterX(timelineFraction(0, group.beforeMeters, group.afterMeters), width)
      : 0,
    isOverlapping: timelineVehiclesOverlap(placed),
    hiddenCount: group ? group.vehicles.length - placed.length + group.outsideCount : 0,
    directionText:
      group?.label ??
      [route?.code, direction && senses[direction.direction], toward].filter(Boolean).join(' · '),
    hasOtherGroups: groups.length > 1,
    showNextGroup() {
      const index = groups.findIndex(({ id }) => id === group?.id);
      setChosenId(groups[(index + 1) % groups.length]?.id ?? '');
    },
  };
}
