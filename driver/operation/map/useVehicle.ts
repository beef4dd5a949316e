import { useEffect, useState } from 'react';

import { createVehicleTracker } from './vehicleTracker';
import { DRIVER_VISUAL_FRAME_MS, type VisualFix } from './visualFrame';

/** The vehicle as the map draws it. It moves without rendering any component again. */
export function useVehicle(own: VisualFix | null, navigators: VisualFix | null) {
  const [vehicle] = useState(createVehicleTracker);
  useEffect(() => vehicle.follow(own, navigators, performance.now()), [vehicle, own, navigators]);
  useEffect(() => {
    const timer = setInterval(() => vehicle.sample(performance.now()), DRIVER_VISUAL_FRAME_MS);
    return () => clearInterval(timer);
  }, [vehicle]);
  return vehicle;
}
