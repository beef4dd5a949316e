import { naturalErrorText } from './errorTexts';

/** A call that failed. `message` is for the user, `rawMessage` what the service or the client wrote. */
export class ApiError extends Error {
  override readonly name = 'ApiError';

  constructor(
    /** HTTP status; 0 without connection, 408 after the call's time limit, 421 for another account's call. */
    readonly status: number,
    readonly rawMessage: string,
    /** The body that came with the failure, when there was one. */
    readonly payload?: unknown,
  ) {
    super(naturalErrorText(rawMessage, status));
  }
}
