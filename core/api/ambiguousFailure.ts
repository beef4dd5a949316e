import { ApiError } from './errors';

const MAYBE_DONE = [0, 408, 502, 503, 504];

/** The service has clearly refused the call: it has changed nothing, and would refuse it again. */
export const isRefusal = (error: unknown) =>
  error instanceof ApiError && error.status >= 400 && error.status < 500 && error.status !== 408;

/**
 * Whether a failed call may have taken effect all the same: its answer was lost, or never came. Who
 * asked for a seat or accepted a passenger looks at the service's record before telling of a failure.
 */
export function ambiguousMatchingFailure(error: unknown): boolean {
  const { status, name, message } = (error ?? {}) as Partial<Error & { status: unknown }>;
  if (status !== undefined && status !== null) return MAYBE_DONE.includes(Number(status));
  // Known by its name: the platform's errors may come from another script context, where `instanceof` fails.
  return name === 'TypeError' && /network|fetch|conect/i.test(String(message));
}
