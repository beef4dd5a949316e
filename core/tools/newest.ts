/**
 * Only the load that was started last counts:
 *
 *     const isNewest = loads.start();
 *     const answer = await api('/…');
 *     if (isNewest()) show(answer);
 */
export function createNewest() {
  let last = 0;
  return {
    start() {
      last += 1;
      const own = last;
      return () => own === last;
    },
    /** Nothing that is on its way counts any more. */
    drop() {
      last += 1;
    },
  };
}
