/**
 * Whole minutes until a vehicle comes, as passengers read them. Rather too few than too many, since
 * a passenger who comes late misses it. 0 only once the vehicle is there.
 */
export const arrivalMinutes = (seconds: number): number =>
  seconds > 0 ? Math.max(1, Math.floor(seconds / 60 + 0.1)) : 0;
