import { forgetDestinations } from './destinations';
import {
  LEGACY_REFRESH_TOKEN_KEY,
  LEGACY_TOKEN_KEY,
  LEGACY_USER_KEY,
  REFRESH_TOKEN_KEY,
  TOKEN_KEY,
  USER_KEY,
} from './keys';
import { deleteStoredItem } from './secureItems';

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

/** Deletes everything about the session from the device. Call it inside `changeSession`. */
export async function deleteSession(): Promise<void> {
  await forgetDestinations();
  await Promise.all(
    [
      TOKEN_KEY,
      REFRESH_TOKEN_KEY,
      USER_KEY,
      LEGACY_TOKEN_KEY,
      LEGACY_REFRESH_TOKEN_KEY,
      LEGACY_USER_KEY,
    ].map(deleteStoredItem),
  );
}
