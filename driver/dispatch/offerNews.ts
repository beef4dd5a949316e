import { createNotedRequests } from '@/driver/journey/notedRequests';

const told = createNotedRequests();

/**
 * Whether one of these requests hasn't been announced yet. From now on, all of them count as
 * announced. The home and the operation screen both announce offers, and a request may be offered
 * several times, but the driver gets only one notification about it.
 */
export function areNews(requestIds: readonly string[]): boolean {
  const news = requestIds.filter((id) => !told.has(id));
  told.add(news);
  return news.length > 0;
}
