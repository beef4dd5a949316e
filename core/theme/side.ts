import { createContext, useContext } from 'react';

import { useColors as useDriverColors } from './driverTheme';
import { useColors as usePassengerColors } from './passengerTheme';

/** Which palette the shared pieces draw with; the passenger's theme provider sets its own. */
export const SideContext = createContext<'driver' | 'passenger'>('driver');

/** The tokens that both palettes share, for pieces that appear on both sides. */
export function useSideColors() {
  const driver = useDriverColors();
  const passenger = usePassengerColors();
  return useContext(SideContext) === 'driver' ? driver : passenger;
}
