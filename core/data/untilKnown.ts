import { isRefusal } from '@/core/api/ambiguousFailure';

const AGAIN_MS = 5000;

type Asked = { data: unknown; error: unknown };

/**
 * The `refetchInterval` of a question that nobody asks again: after a start in a tunnel it looks for its
 * first answer. A refusal would come again.
 */
export const untilKnown = (asked: Asked) => asked.data === undefined && untilHealed(asked);

/** For one whose failure holds something up: also an old answer is looked for anew. */
export const untilHealed = ({ error }: Pick<Asked, 'error'>) =>
  error !== null && !isRefusal(error) && AGAIN_MS;
