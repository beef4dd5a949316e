import { isRefusal } from '@/core/api/ambiguousFailure';

const AGAIN_MS = 5000;

type Asked = { data: unknown; error: unknown };

/**
 * The `refetchInterval` of a question that is asked only once: when that fails, as in a tunnel, it is asked
 * again until there is a first answer. After a refusal it rests, since that would come again.
 */
export const untilKnown = (asked: Asked) => asked.data === undefined && untilHealed(asked);

/** The same for a question whose failure holds something up: it is asked again even if it has an old answer. */
export const untilHealed = ({ error }: Pick<Asked, 'error'>) =>
  error !== null && !isRefusal(error) && AGAIN_MS;
