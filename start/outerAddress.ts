import { hasScreen } from '@/device/page';

/**
 * The parameters in which the app's own screens pass texts to each other, such as names, prices and
 * notices.
 */
const WORDS = /Label$|Name$|^(quickUnitCode|directions|refund|q)$/;

/**
 * Removes the texts from a link. Anybody can write one, and its texts would appear in the app as if
 * Kelto had written them. Ids and coordinates stay, and the screens ask the service for the names.
 * The only text that stays is the e-mail address for a new password.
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
    // The app never writes names that can't be decoded, so remove the pair as if it held a text.
    return 'Name';
  }
}

/** The router calls this for each address that the phone's system passes in. */
export const redirectSystemPath = ({ path }: { path: string }): string => withoutWords(path);

// In a browser, the address from outside is the page's own. Clean it here, before the first screen
// is drawn.
if (hasScreen) {
  const address = withoutWords(location.href);
  if (address !== location.href) history.replaceState(history.state, '', address);
}
