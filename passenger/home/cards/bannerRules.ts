import type { HomeBanner } from '@/domain/messages';

/** A banner; any field but its id may be missing. */
export type ShownBanner = Pick<HomeBanner, 'id'> & Partial<HomeBanner>;

/** What the passenger's side no longer advertises. */
const WITHDRAWN = /energ[ií]a|saldo[-_ ]?y[-_ ]?energ/i;

export const shownBanners = <Banner extends ShownBanner>(items: readonly Banner[]): Banner[] =>
  items.filter(({ title, subtitle, ctaText, ctaUrl, imageUrl }) => {
    const words = [title, subtitle, ctaText, ctaUrl, imageUrl].map((text) => text ?? '').join(' ');
    return typeof imageUrl === 'string' && imageUrl.trim() !== '' && !WITHDRAWN.test(words);
  });

export type BannerTarget = { screen: string } | { page: string } | null;

/** Any other address than these could run as script in a browser. */
export function bannerTarget(ctaUrl: string | undefined): BannerTarget {
  const address = ctaUrl?.trim() ?? '';
  if (/^\/(?!\/)/.test(address)) return { screen: address };
  return /^https?:\/\//i.test(address) ? { page: address } : null;
}
