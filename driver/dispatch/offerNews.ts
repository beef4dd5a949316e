import { createNotedRequests } from '@/driver/journey/notedRequests';

const told = createNotedRequests();

/**
 * Whether one of these requests hasn't been told of yet. Home and operation both tell of offers, and a
 * request may be offered several times: it raises one notice.
 */
export function areNews(requestIds: readonly string[]): boolean {
  const news = requestIds.filter((id) => !told.has(id));
  told.add(news);
  return news.length > 0;
}
