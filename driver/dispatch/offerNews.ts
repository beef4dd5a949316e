import { onAccountLeft } from '@/core/session/session';

const MOST_KEPT = 500;
let told: readonly string[] = [];

// Another driver on this phone has heard of none of them.
onAccountLeft(() => {
  told = [];
});

/**
 * Whether one of these requests hasn't been told of yet. Home and operation both tell of offers, and a
 * request may be offered several times: it raises one notice.
 */
export function areNews(requestIds: readonly string[]): boolean {
  const news = requestIds.filter((id) => !told.includes(id));
  told = [...told, ...news].slice(-MOST_KEPT);
  return news.length > 0;
}
