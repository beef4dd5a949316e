export type Queue = ReturnType<typeof createQueue>;

/**
 * Runs one call to the map at a time. Each one starts when the last has settled, even if that one
 * failed.
 */
export function createQueue() {
  let last: Promise<unknown> = Promise.resolve();
  return function enqueue<Result>(task: () => Promise<Result>): Promise<Result> {
    const result = last.then(task, task);
    last = result.catch(() => undefined);
    return result;
  };
}
