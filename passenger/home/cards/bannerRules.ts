import type { HomeBanner } from '@/domain/messages';

/** A banner. Any field except its id may be missing. */
export type ShownBanner = Pick<HomeBanner, 'id'> & Partial<HomeBanner>;

/** Offers that are no longer advertised to passengers. */
const WITHDRAWN = /energ[ií]a|saldo[-_ ]?y[-_ ]?energ/i;

export const shownBanners = <Banner extends ShownBanner>(items: readonly Banner[]): Banner[] =>
  items.filter(({ title, subtitle, ctaText, ctaUrl, imageUrl }) => {
    const words = [title, subtitle, ctaText, ctaUrl, imageUrl].map((text) => text ?? '').join(' ');
    return typeof imageUrl === 'string' && imageUrl.trim() !== '' && !WITHDRAWN.test(words);
  });

export type BannerTarget = { screen: string } | { page: string } | null;

/** Only allows these two kinds of addresses, since others could run as a script in a browser. */
export function bannerTarget(ctaUrl: string | undefined): BannerTarget {
  const address = ctaUrl?.trim() ?? '';
  if (/^\/(?!\/)/.test(address)) return { screen: address };
  return /^https?:\/\//i.test(address) ? { page: address } : null;
}
