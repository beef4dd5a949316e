import { type Dispatch, type SetStateAction, useEffect } from 'react';

import { isPlaceName } from '@/domain/placeLabels';
import { pointParam } from '@/passenger/kit/routeParams';
import { resolvePlaceLabel } from '@/passenger/maps/resolvePlaceLabel';

import type { Draft } from './draft';
import type { End, Place } from './wishes';

/**
 * Asks the service for a place's name if the screen was opened without one. On a slow connection, the
 * planner only passes "Tu ubicación actual", which says nothing about a later ride.
 */
export function useNamedEnd(
  end: End,
  { lat, lng, label }: Place,
  change: Dispatch<SetStateAction<Draft>>,
): void {
  useEffect(() => {
    const point = isPlaceName(label) ? null : pointParam(lat, lng);
    if (!point) return undefined;
    let isSame = true;
    void resolvePlaceLabel(point).then(
      (name) =>
        isSame &&
        change((draft) => ({
          ...draft,
          wishes: { ...draft.wishes, [end]: { lat, lng, label: name } },
        })),
    );
    return () => {
      isSame = false;
    };
  }, [end, lat, lng, label, change]);
}
