import type { MapSource } from './types';

declare global {
  var __keltoDriverGooglePromise: Promise<void> | undefined;
  var __keltoDriverGoogleReady: (() => void) | undefined;
  /** The library calls it when it refuses the key for the page's domain. */
  var gm_authFailure: (() => void) | undefined;
}

const OUR_SCRIPT = 'kelto-driver-google-maps';
/** The id of the library's script if the page itself has loaded it. */
const SCRIPT_OF_PAGE = 'kelto-google-maps';
const PATIENCE_MS = 12_000;
const PATIENCE_WITH_PAGE_MS = 6000;
const LOOK_AGAIN_MS = 60;

export const mapsReady = () => typeof globalThis.google?.maps?.Map === 'function';

export async function waitForMaps(limitMs = PATIENCE_MS): Promise<void> {
  const start = Date.now();
  while (!mapsReady()) {
    if (Date.now() - start > limitMs) throw new Error('Google Maps tardó demasiado en iniciar');
    await new Promise((resolve) => setTimeout(resolve, LOOK_AGAIN_MS));
  }
}

const refused = new Set<() => void>();
let isWatched = false;
let isRefused = false;

/**
 * Calls `tell` when the provider refuses the key: the library is loaded then, but draws no map. The
 * provider reports this only once for the whole page, so later maps are told from here.
 */
export function onKeyRefused(tell: () => void): () => void {
  if (!isWatched) {
    isWatched = true;
    const ofPage = globalThis.gm_authFailure;
    globalThis.gm_authFailure = () => {
      isRefused = true;
      refused.forEach((each) => each());
      ofPage?.();
    };
  }
  if (isRefused) tell();
  refused.add(tell);
  return () => void refused.delete(tell);
}

/**
 * Loads the library into the page only once, however many maps ask for it. After a failure, it can
 * be tried again.
 */
export function loadMaps(source: MapSource): Promise<void> {
  if (mapsReady()) return Promise.resolve();
  if (globalThis.__keltoDriverGooglePromise) return globalThis.__keltoDriverGooglePromise;
  const isOnItsWay = [OUR_SCRIPT, SCRIPT_OF_PAGE].some((id) => document.getElementById(id));
  const loading = isOnItsWay ? waitForMaps(PATIENCE_WITH_PAGE_MS) : addScript(source);
  const settled = loading.catch((error: unknown) => {
    if (!mapsReady()) document.getElementById(OUR_SCRIPT)?.remove();
    globalThis.__keltoDriverGooglePromise = undefined;
    throw error;
  });
  if (!isOnItsWay) globalThis.__keltoDriverGooglePromise = settled;
  return settled;
}

const addScript = ({ url, key }: MapSource) =>
  new Promise<void>((resolve, reject) => {
    const finish = () =>
      mapsReady() ? resolve() : reject(new Error('Google Maps no quedó disponible'));
    globalThis.__keltoDriverGoogleReady = finish;
    const script = document.createElement('script');
    script.id = OUR_SCRIPT;
    script.async = true;
    script.defer = true;
    const query = { key, v: 'weekly', loading: 'async', callback: '__keltoDriverGoogleReady' };
    script.src = `${url}?${new URLSearchParams(query)}`;
    script.addEventListener('error', () => reject(new Error('No se pudo cargar Google Maps')));
    document.head.append(script);
    setTimeout(
      () => (mapsReady() ? finish() : reject(new Error('Google Maps no respondió'))),
      PATIENCE_MS,
    );
  });
