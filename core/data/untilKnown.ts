import { isRefusal } from '@/core/api/ambiguousFailure';

const AGAIN_MS = 5000;

type Asked = { data: unknown; error: unknown };

/**
 * The `refetchInterval` of a query that isn't polled. If it fails, as in a tunnel, it runs again
 * until there is a first answer. After a refusal it stops, since the next answer would be the same.
 */
export const untilKnown = (asked: Asked) => asked.data === undefined && untilHealed(asked);

/**
 * The same for a query whose failure blocks something: it runs again even if it has an old answer.
 */
export const untilHealed = ({ error }: Pick<Asked, 'error'>) =>
  error !== null && !isRefusal(error) && AGAIN_MS;
