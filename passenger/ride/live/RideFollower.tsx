import { useEffect } from 'react';

import { accountRide } from './liveRide';

/** Follows the ride of the passenger who is signed in to its end, under every passenger screen. */
export default function RideFollower() {
  useEffect(() => accountRide().followToEnd(), []);
  return null;
}
