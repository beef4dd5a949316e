import { ApiError } from './errors';

const MAYBE_DONE = [0, 408, 502, 503, 504];

/**
 * Whether the service has clearly refused the call. Then it has changed nothing, and sending it
 * again usually won't help.
 */
export const isRefusal = (error: unknown) =>
  error instanceof ApiError && error.status >= 400 && error.status < 500 && error.status !== 408;

/**
 * Whether a failed call may have worked all the same, because its answer was lost or never came. If
 * so, look at the service's record before you tell the user that it failed.
 */
export function ambiguousMatchingFailure(error: unknown): boolean {
  const { status, name, message } = (error ?? {}) as Partial<Error & { status: unknown }>;
  if (status !== undefined && status !== null) return MAYBE_DONE.includes(Number(status));
  // Compare the name, since `instanceof` fails for errors from another script context.
  return name === 'TypeError' && /network|fetch|conect/i.test(String(message));
}
