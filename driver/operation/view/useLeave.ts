import { useRouter } from 'expo-router';

/** Goes back to the home screen below this one. A second one would load the same data again. */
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
