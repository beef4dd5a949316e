import { onAccountLeft } from '@/core/session/session';

const MOST_KEPT = 500;

/** Requests of which this phone's driver knows already. Another driver on the phone knows of none of them. */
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
  };
}
