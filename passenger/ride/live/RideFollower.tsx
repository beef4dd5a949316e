import { useEffect } from 'react';

import { accountRide } from './liveRide';

/** Follows the signed-in passenger's ride to its end, whichever of their screens is open. */
export default function RideFollower() {
  useEffect(() => accountRide().followToEnd(), []);
  return null;
}
