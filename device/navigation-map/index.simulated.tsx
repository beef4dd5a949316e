import { locationControls } from '@/device/location/index.simulated';

import { GuidedMap as DrawnMap } from './DrawnMap';
import type { GuidedMapProps } from './types';

export { PlainMap } from './DrawnMap';

export function GuidedMap(props: GuidedMapProps) {
  if (props.showsPosition && locationControls.permissions().foreground !== 'granted') {
    throw new Error('SecurityException: the map may not show where the phone is');
  }
  return <DrawnMap {...props} />;
}
