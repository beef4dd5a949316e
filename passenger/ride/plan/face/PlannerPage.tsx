import { useIsFocused } from 'expo-router';
import { StyleSheet, useWindowDimensions, View } from 'react-native';

import { Spinner } from '@/core/ui/Spinner';
import { OfflineBar } from '@/passenger/kit/OfflineBar';
import { Screen } from '@/passenger/kit/Screen';

import { RideDialogs } from '../../live/dialogs/RideDialogs';
import { showsLiveView } from '../../live/figures';
import { useRide } from '../../live/rideContext';
import type { PlannedRoute } from '../../live/view/LiveMap';
import { LiveRideView } from '../../live/view/LiveRideView';
import type { SharedRide } from '../../useSharedRide';
import { useMessage, usePlan, usePlanActions } from '../plannerContext';
import type { PlanState } from '../state';
import { wizardIsOpen } from '../steps';
import { PlanDialogs } from './PlanDialogs';
import { PlannerFace } from './PlannerFace';

const LOWEST_LANDING = 620;

const plannedRoute = ({ quote, params }: PlanState): PlannedRoute => {
  const route = quote?.compatibleRoute;
  const vehicle = quote?.selectedVehicle;
  return {
    routeId: route?.id,
    routeLabel: route?.code || route?.name,
    polyline: route?.polyline,
    driverName: vehicle?.driverName || params.quickDriverName || undefined,
    unitCode: vehicle?.unit?.code || params.quickUnitCode || undefined,
  };
};

/** Shows the plan or, while the passenger has a ride, that ride. */
export function PlannerPage({ sharedRide }: { sharedRide: SharedRide }) {
  const { dismissMessage, returnToTravelMap } = usePlanActions();
  const isLive = useRide(showsLiveView);
  const hasRide = useRide(({ ride }) => ride !== null);
  const isWizard = usePlan(wizardIsOpen) && !hasRide;
  const planned = usePlan(plannedRoute);
  const message = useMessage();
  const fills = useIdleLanding();
  if (sharedRide === 'COMING') {
    return (
      <Screen scroll={false}>
        <View style={styles.middle}>
          <Spinner />
        </View>
      </Screen>
    );
  }
  return (
    <>
      {isLive ? (
        <Screen compact>
          <OfflineBar />
          <LiveRideView
            planned={planned}
            message={message}
            onDismissMessage={dismissMessage}
            onLeave={returnToTravelMap}
          />
        </Screen>
      ) : (
        <PlannerFace isWizard={isWizard} fills={fills} rideIsUnknown={sharedRide === 'UNKNOWN'} />
      )}
      <Dialogs />
    </>
  );
}

/** Whether the page fills the screen. It does until something is typed or chosen. */
function useIdleLanding(): boolean {
  const { height } = useWindowDimensions();
  const hasRide = useRide(({ ride }) => ride !== null);
  const message = useMessage();
  const isIdle = usePlan(
    ({ isDirect, destination, stage, query, suggestions }) =>
      !isDirect &&
      !destination &&
      stage === 'PLANNING' &&
      query.trim().length < 2 &&
      suggestions.length === 0,
  );
  return isIdle && !hasRide && !message && height >= LOWEST_LANDING;
}

function Dialogs() {
  const isFocused = useIsFocused();
  return (
    <>
      <PlanDialogs />
      {isFocused && <RideDialogs />}
    </>
  );
}

const styles = StyleSheet.create({
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center' },
});
