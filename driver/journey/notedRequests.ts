import { onAccountLeft } from '@/core/session/session';

const MOST_KEPT = 500;

/**
 * Remembers the requests that the driver already knows about, until their session on this phone
 * ends.
 */
export function createNotedRequests() {
  let noted: readonly string[] = [];
  onAccountLeft(() => {
    noted = [];
  });
  return {
    has: (requestId: string) => noted.includes(requestId),
    add(requestIds: readonly string[]) {
      noted = [...noted, ...requestIds].slice(-MOST_KEPT);
    },
    remove(requestIds: readonly string[]) {
      noted = noted.filter((id) => !requestIds.includes(id));
    },
  };
}
