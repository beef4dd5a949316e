/**
 * The milliseconds since `time` by this phone's clock. When the clock was put back meanwhile, `time` lies in
 * the future: nobody knows its age any more, and it counts as old.
 */
export function ageOf(time: number): number {
  const age = Date.now() - time;
  return age < 0 ? Infinity : age;
}
