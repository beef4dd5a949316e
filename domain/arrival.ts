/**
 * Whole minutes until a vehicle comes, as passengers read them. The number is on the low side,
 * since a passenger who comes late misses the vehicle. 0 only once it is there.
 */
export const arrivalMinutes = (seconds: number): number =>
  seconds > 0 ? Math.max(1, Math.floor(seconds / 60 + 0.1)) : 0;
