/**
 * So many milliseconds have passed since then by this phone's clock. One that was put back meanwhile makes
 * it a time to come: nobody knows its age any more, and it counts as old.
 */
export function ageOf(time: number): number {
  const age = Date.now() - time;
  return age < 0 ? Infinity : age;
}
