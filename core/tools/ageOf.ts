/**
 * The milliseconds since `time`, by this phone's clock. If the clock has been set back, `time` may
 * lie in the future. Then its age is unknown, and it counts as old.
 */
export function ageOf(time: number): number {
  const age = Date.now() - time;
  return age < 0 ? Infinity : age;
}
