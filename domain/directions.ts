import type { Polyline } from './values';

/** A route as the map services return it. Only its first leg is read. */
export interface DirectionsRoute {
  legs: (Measures & { steps: DirectionsStep[] })[];
  overviewPolyline: Polyline;
}

export interface DirectionsStep extends Measures {
  /** Some map services put HTML into it. */
  instruction: string;
  polyline: Polyline;
}

interface Measures {
  /** Metres. */
  distance: { value: number };
  /** Seconds. */
  duration: { value: number };
}
