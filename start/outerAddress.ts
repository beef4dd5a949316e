import { hasScreen } from '@/device/page';

/** What the app's own screens write into an address for each other: names, prices, notices, typed words. */
const WORDS = /Label$|Name$|^(quickUnitCode|directions|refund|q)$/;

/**
 * Anybody can write a link, and its words would stand in the app as if Kelto said them. A link chooses by ids
 * and points alone, and the screens ask the service for the names.
 */
export function withoutWords(address: string): string {
  const [path = '', ...rest] = address.split('?');
  const kept = rest
    .join('?')
    .split('&')
    .filter((pair) => pair !== '' && !WORDS.test(nameIn(pair)));
  return kept.length > 0 ? `${path}?${kept.join('&')}` : path;
}

function nameIn(pair: string): string {
  try {
    return decodeURIComponent(pair.split('=')[0] ?? '');
  } catch {
    // The app writes no such names: the pair is removed like one that holds words.
    return 'Name';
  }
}

/** Asked by the router about each address that the phone's system hands in. */
export const redirectSystemPath = ({ path }: { path: string }): string => withoutWords(path);

// In a browser the address from outside is the page's own. The first screen is drawn only after this.
if (hasScreen) {
  const address = withoutWords(location.href);
  if (address !== location.href) history.replaceState(history.state, '', address);
}
