import type { Polyline } from './values';

/** A way as the maps answer it. Of its legs only the first one counts. */
export interface DirectionsRoute {
  legs: (Measures & { steps: DirectionsStep[] })[];
  overviewPolyline: Polyline;
}

export interface DirectionsStep extends Measures {
  /** Other map services put markup into it. */
  instruction: string;
  polyline: Polyline;
}

interface Measures {
  /** Metres. */
  distance: { value: number };
  /** Seconds. */
  duration: { value: number };
}
