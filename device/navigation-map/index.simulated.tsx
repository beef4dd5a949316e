import { useCallback } from 'react';

import { locationControls } from '@/device/location/index.simulated';

import { GuidedMap as DrawnMap } from './DrawnMap';
import type { GuidanceController, GuidedMapProps } from './types';

export { PlainMap } from './DrawnMap';

/** How near the navigator looks at the vehicle by itself. */
const OWN_ZOOM = 18;

export function GuidedMap({ onGuidance, ...props }: GuidedMapProps) {
  if (props.showsPosition && locationControls.permissions().foreground !== 'granted') {
    throw new Error('SecurityException: the map may not show where the phone is');
  }
  const created = useCallback(
    (view: GuidanceController) =>
      onGuidance({
        ...view,
        async setGuidanceShown(isShown) {
          if (isShown) await view.follow(OWN_ZOOM);
        },
      }),
    [onGuidance],
  );
  return <DrawnMap {...props} onGuidance={created} />;
}
