let lastChange: Promise<unknown> = Promise.resolve();

/**
 * Changes what the device stores of the session, one change at a time. Otherwise, a token renewal
 * that is answered while somebody signs out or in would mix its tokens with theirs.
 */
export function changeSession<Result>(change: () => Promise<Result>): Promise<Result> {
  const changed = lastChange.then(change);
  lastChange = changed.catch(() => undefined);
  return changed;
}
