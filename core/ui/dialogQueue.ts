import type { DialogRequest } from './dialogs';

export interface DialogQueue {
  shown: DialogRequest | null;
  /** At most one: a newer request takes its place. */
  waiting: DialogRequest | null;
}

export const EMPTY_QUEUE: DialogQueue = { shown: null, waiting: null };

/** Requests with the same texts count as the same dialog. */
export const dialogKey = ({ title, message = '', actions }: DialogRequest) =>
  [title.trim(), message.trim(), actions.map(({ id, text }) => `${id}:${text}`).join('|')].join(
    '::',
  );

/** Adds a request. Those in `refused` get no answer: a repetition, or the ones replaced. */
export function receive(
  queue: DialogQueue,
  request: DialogRequest,
): { queue: DialogQueue; refused: (DialogRequest | null)[] } {
  const { shown, waiting } = queue;
  const isRepeated = [shown, waiting].some(
    (other) => other && dialogKey(other) === dialogKey(request),
  );
  if (isRepeated) return { queue, refused: [request] };
  if (request.endsOthers) {
    return { queue: { shown: request, waiting: null }, refused: [shown, waiting] };
  }
  if (!shown) return { queue: { shown: request, waiting }, refused: [] };
  return { queue: { shown, waiting: request }, refused: [waiting] };
}
