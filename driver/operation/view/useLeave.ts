import { useRouter } from 'expo-router';

/** Back to the home that lies below: a second one would ask the service for the same things again. */
export function useLeave() {
  const router = useRouter();
  const toZones = () => router.replace({ pathname: '/home', params: { section: 'zonas' } });
  return {
    goBack() {
      try {
        if (router.canGoBack()) router.back();
        else toZones();
      } catch {
        toZones();
      }
    },
    goHome: () => router.dismissTo('/home'),
  };
}
