import { naturalErrorText } from './errorTexts';

/** A failed call. `message` is for the user, `rawMessage` is from the service or the client. */
export class ApiError extends Error {
  override readonly name = 'ApiError';

  constructor(
    /** HTTP status, or 0 without connection, 408 after the time limit, 421 for `AccountLeft`. */
    readonly status: number,
    readonly rawMessage: string,
    /** The body of the failed response, if there was one. */
    readonly payload?: unknown,
  ) {
    super(naturalErrorText(rawMessage, status));
  }
}
