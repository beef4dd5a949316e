import { createNotedRequests } from '@/driver/journey/notedRequests';

const told = createNotedRequests();

/**
 * Whether one of these requests hasn't been announced yet. From now on, all of them count as
 * announced. The home and the operation screen both announce offers, but the driver gets only one
 * notification about each.
 */
export function areNews(requestIds: readonly string[]): boolean {
  const news = requestIds.filter((id) => !told.has(id));
  told.add(news);
  return news.length > 0;
}

/**
 * Each screen with offers passes every list of requests that it has loaded. A request that is no
 * longer listed counts as new if it comes back, for example after the unit has passed a stop.
 */
export function createOfferList() {
  let listed: readonly string[] = [];
  return (offers: readonly { requestId: string }[]) => {
    const ids = offers.map(({ requestId }) => requestId);
    told.remove(listed.filter((id) => !ids.includes(id)));
    listed = ids;
  };
}
