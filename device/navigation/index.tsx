import {
  NavigationProvider,
  TaskRemovedBehavior,
  useNavigation,
} from '@googlemaps/react-native-navigation-sdk';
import { useEffect, useMemo } from 'react';

import type { Navigation, NavigationController } from './types';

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
  const { navigationController: controller } = useNavigation();
  useEffect(() => {
    onController({
      stopGuidance: () => controller.stopGuidance(),
      clearDestinations: () => controller.clearDestinations(),
      setBackgroundLocationUpdatesEnabled: (enabled) =>
        controller.setBackgroundLocationUpdatesEnabled(enabled),
      stopUpdatingLocation: async () => controller.stopUpdatingLocation(),
    });
    return () => onController(null);
  }, [controller, onController]);
  return null;
}
