import { type Href, useRouter } from 'expo-router';

/** To the screen before this one. After a reload, or behind a link, there is none: then to `otherwise`. */
export function useWayBack(otherwise: Href): () => void {
  const router = useRouter();
  return () => (router.canGoBack() ? router.back() : router.replace(otherwise));
}
