export type Queue = ReturnType<typeof createQueue>;

/** One call to the map at a time, each after the last one has settled, however it ended. */
export function createQueue() {
  let last: Promise<unknown> = Promise.resolve();
  return function enqueue<Result>(task: () => Promise<Result>): Promise<Result> {
    const result = last.then(task, task);
    last = result.catch(() => undefined);
    return result;
  };
}
