let lastChange: Promise<unknown> = Promise.resolve();

/**
 * Changes what the device keeps of the session, one change after the other. A renewal that is answered just as
 * somebody signs out, or somebody else in, would else mix its tokens with what they leave.
 */
export function changeSession<Result>(change: () => Promise<Result>): Promise<Result> {
  const changed = lastChange.then(change);
  lastChange = changed.catch(() => undefined);
  return changed;
}
