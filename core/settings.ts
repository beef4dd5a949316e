/**
 * The settings of a build, from its environment. Write each name out in full: the bundler replaces
 * the expression `process.env.EXPO_PUBLIC_…`, and leaves nothing to look up at run time.
 */

/** By default, the service that served this page. */
const apiUrl = process.env.EXPO_PUBLIC_API_URL || `${globalThis.location?.origin ?? ''}/api/v1`;

/** Base of every call, without a trailing "/"; ends in "/api/v1". */
export const API_URL = apiUrl.replace(/\/$/, '');

/** The address of the service's sockets, pictures, pages and maps. */
export const SERVICE_ORIGIN = API_URL.replace(/\/api\/v1$/, '');

/** The project under which the relay delivers push messages to this build. */
export const PUSH_PROJECT_ID = (process.env.EXPO_PUBLIC_PUSH_PROJECT_ID ?? '').trim();

/** The app's id in the store, and its page there. */
export const STORE_PACKAGE_ID = process.env.EXPO_PUBLIC_STORE_PACKAGE_ID || 've.kelto.app';
export const STORE_LISTING_URL =
  process.env.EXPO_PUBLIC_STORE_LISTING_URL ||
  `https://play.google.com/store/apps/details?id=${STORE_PACKAGE_ID}`;

export const SOCIAL_URLS = {
  instagram: process.env.EXPO_PUBLIC_INSTAGRAM_URL || 'https://www.instagram.com/',
  tiktok: process.env.EXPO_PUBLIC_TIKTOK_URL || 'https://www.tiktok.com/',
  facebook: process.env.EXPO_PUBLIC_FACEBOOK_URL || 'https://www.facebook.com/',
  x: process.env.EXPO_PUBLIC_X_URL || 'https://x.com/',
};

/** Kelto's user name in all of these networks. */
export const SOCIAL_HANDLE = process.env.EXPO_PUBLIC_SOCIAL_HANDLE || '@kelto';

/** The public pages of the legal documents. By default, the service's own. */
export const PUBLIC_TERMS_URL =
  process.env.EXPO_PUBLIC_TERMS_URL || `${SERVICE_ORIGIN}/legal/terminos`;
export const PUBLIC_PRIVACY_URL =
  process.env.EXPO_PUBLIC_PRIVACY_URL || `${SERVICE_ORIGIN}/legal/privacidad`;

/**
 * Browsers load their map from a script. The service's own script needs neither a key nor the
 * internet. A provider's needs a key for the page's domain.
 */
const mapScript = process.env.EXPO_PUBLIC_MAPS_SCRIPT_URL;
export const MAP_SOURCE = {
  url: mapScript || `${SERVICE_ORIGIN}/maps/api/js`,
  key: (process.env.EXPO_PUBLIC_MAPS_BROWSER_KEY ?? '').trim() || (mapScript ? '' : 'local'),
};
