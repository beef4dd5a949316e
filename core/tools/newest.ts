/**
 * Only the load that was started last counts:
 *
 *     const isNewest = loads.start();
 *     const answer = await api('/…');
 *     if (isNewest()) show(answer);
 */
export function createNewest() {
  let last = 0;
  const join = () => {
    const own = last;
    return () => own === last;
  };
  return {
    start() {
      last += 1;
      return join();
    },
    /** Counts as long as the newest one does, and doesn't take its place. */
    join,
    /** Nothing that is on its way counts any more. */
    drop() {
      last += 1;
    },
  };
}
