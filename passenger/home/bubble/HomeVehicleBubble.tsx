import type { ComponentProps } from 'react';

import { identifiedRows } from '@/core/tools/rows';
import { type HomeUnit, isDemoUnit } from '@/passenger/maps/fleet';

import { useQuickRequest } from '../quickRequest/useQuickRequest';
import { WRONG_SENSE } from '../state/unavailable';
import type { HomeOnScreen } from '../useHomeScreen';
import { MapVehicleBubble } from './MapVehicleBubble';

type Place = Pick<
  ComponentProps<typeof MapVehicleBubble>,
  'pointRef' | 'frame' | 'topInset' | 'bottomInset' | 'onHeight' | 'otherwise'
>;

/** The card of the chosen vehicle, with the actions that the home offers for it. */
export function HomeVehicleBubble({
  home,
  vehicle,
  ...place
}: Place & { home: HomeOnScreen; vehicle: HomeUnit }) {
  const { request, customize } = useQuickRequest(home);
  const { shown, unavailableReason } = home;
  const { routeId, targetZoneId } = vehicle;
  const runsShownRoute =
    !isDemoUnit(vehicle) &&
    routeId === shown.route?.id &&
    shown.directions.some((each) => each.targetZoneId === targetZoneId);
  return (
    <MapVehicleBubble
      {...place}
      key={vehicle.id}
      vehicle={vehicle}
      arrival={home.selectedArrival}
      metrics={home.metrics}
      canRequest={home.canRequest}
      unavailableReason={unavailableReason}
      error={home.error}
      favorite={identifiedRows(home.asked.favorites.data).some(({ id }) => id === vehicle.driverId)}
      watch={home.bell}
      onRequest={request}
      onCustomize={customize}
      onChangeSense={
        unavailableReason === WRONG_SENSE && runsShownRoute
          ? () => home.choose({ direction: { routeId, targetZoneId } })
          : undefined
      }
      onClose={home.clearSelection}
    />
  );
}
