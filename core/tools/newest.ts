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
    /** For a load that counts as long as the newest one does, without replacing it. */
    join,
    /** Makes all running loads outdated. */
    drop() {
      last += 1;
    },
  };
}
