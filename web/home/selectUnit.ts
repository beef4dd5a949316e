import { isAtWork } from '@/driver/dispatch/unitStatus';
import { type DriverProfile, unitsOf, usableUnits } from '@/driver/home/driverProfile';

/**
 * A unit at work takes precedence over the chosen one, since another device may have started it.
 * Without a choice, the driver continues with the unit that they chose or worked with last.
 */
export function selectUnit(driver: DriverProfile | null, chosenId: string, lastId = '') {
  const usable = usableUnits(driver);
  const find = (wanted: string) => usable.find(({ id }) => id === wanted);
  return unitsOf(driver).find(isAtWork) ?? find(chosenId) ?? find(lastId) ?? usable[0] ?? null;
}
