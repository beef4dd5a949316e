import { isRefusal } from '@/core/api/ambiguousFailure';

const AGAIN_MS = 5000;

/**
 * The `refetchInterval` of a question that nobody asks again: after a start in a tunnel it looks for its
 * first answer. A refusal would come again.
 */
export const untilKnown = ({ data, error }: { data: unknown; error: unknown }) =>
  data === undefined && error !== null && !isRefusal(error) && AGAIN_MS;
