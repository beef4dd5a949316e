import { type Href, useRouter } from 'expo-router';

/** Goes to the previous screen, or to `otherwise` if there is none, as after a reload. */
export function useWayBack(otherwise: Href): () => void {
  const router = useRouter();
  return () => (router.canGoBack() ? router.back() : router.replace(otherwise));
}
