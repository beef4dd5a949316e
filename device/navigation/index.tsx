import {
  AlternateRoutingStrategy,
  NavigationProvider,
  NavigationSessionStatus,
  type SetDestinationsOptions,
  TaskRemovedBehavior,
  TravelMode,
  useNavigation,
} from '@googlemaps/react-native-navigation-sdk';
import { useEffect, useMemo, useRef } from 'react';

import type { Navigation, NavigationController, NavigationListener } from './types';

export const navigation: Navigation = {
  Provider({ terms, onController, children }) {
    const { title, companyName, backgroundColor, titleColor } = terms;
    const dialog = useMemo(
      () => ({
        title,
        companyName,
        showOnlyDisclaimer: false,
        uiParams: { backgroundColor, titleColor },
      }),
      [title, companyName, backgroundColor, titleColor],
    );
    return (
      <NavigationProvider
        termsAndConditionsDialogOptions={dialog}
        taskRemovedBehavior={TaskRemovedBehavior.CONTINUE_SERVICE}
      >
        <ControllerReport onController={onController} />
        {children}
      </NavigationProvider>
    );
  },
};

function ControllerReport({
  onController,
}: {
  onController: (controller: NavigationController | null) => void;
}) {
  const context = useNavigation();
  const { navigationController: sdk } = context;
  const latest = useRef(context);
  latest.current = context;
  useEffect(() => {
    onController({
      stopGuidance: () => sdk.stopGuidance(),
      clearDestinations: () => sdk.clearDestinations(),
      setBackgroundLocationUpdatesEnabled: (enabled) =>
        sdk.setBackgroundLocationUpdatesEnabled(enabled),
      stopUpdatingLocation: async () => sdk.stopUpdatingLocation(),
      listen: (listener) => listenTo(latest.current, listener),
      areTermsAccepted: () => sdk.areTermsAccepted(),
      showTerms: () => sdk.showTermsAndConditionsDialog(),
      async begin() {
        const status = await sdk.init();
        // Android reports no turns until this is on, which needs a session.
        if (status === NavigationSessionStatus.OK) sdk.setTurnByTurnLoggingEnabled(true);
        return status;
      },
      startUpdatingLocation: async () => sdk.startUpdatingLocation(),
      setDestination: (waypoint) => sdk.setDestinations([waypoint], ONE_WAY),
      startGuidance: () => sdk.startGuidance(),
      async routes() {
        const segment = await sdk.getCurrentRouteSegment().catch(() => null);
        const segments = segment ? [segment] : await sdk.getRouteSegments();
        return segments.map(({ segmentLatLngList }) => segmentLatLngList);
      },
    });
    return () => onController(null);
  }, [sdk, onController]);
  return null;
}

const ONE_WAY: SetDestinationsOptions = {
  routingOptions: {
    travelMode: TravelMode.DRIVING,
    avoidFerries: false,
    avoidTolls: false,
    alternateRoutesStrategy: AlternateRoutingStrategy.SHOW_NONE,
  },
  displayOptions: { showDestinationMarkers: false },
};

function listenTo(sdk: ReturnType<typeof useNavigation>, listener: NavigationListener) {
  sdk.setOnLocationChanged(({ lat, lng, bearing, speed, accuracy, time }) =>
    listener.onPosition({
      latitude: lat,
      longitude: lng,
      heading: bearing,
      speed,
      accuracy,
      timeMs: time,
    }),
  );
  sdk.setOnNavigationReady(listener.onReady);
  sdk.setOnRouteChanged(listener.onRouteChanged);
  sdk.setOnTurnByTurn(listener.onTurnByTurn);
  sdk.setOnArrival(({ waypoint }) => listener.onArrival(waypoint.position ?? null));
  return () => {
    sdk.setOnLocationChanged(null);
    sdk.setOnNavigationReady(null);
    sdk.setOnRouteChanged(null);
    sdk.setOnTurnByTurn(null);
    sdk.setOnArrival(null);
  };
}
