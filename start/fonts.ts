import { useFonts } from 'expo-font';

import { loadIconFont } from '@/core/ui/Icon';

loadIconFont();

/** True once the fonts have loaded or failed; without them text uses the system's font. */
export function useAppFonts(): boolean {
  const [loaded, error] = useFonts({
    Manrope_400Regular: require('@/assets/fonts/Manrope_400Regular.ttf'),
    Manrope_500Medium: require('@/assets/fonts/Manrope_500Medium.ttf'),
    Manrope_700Bold: require('@/assets/fonts/Manrope_700Bold.ttf'),
    Manrope_800ExtraBold: require('@/assets/fonts/Manrope_800ExtraBold.ttf'),
  });
  return loaded || error !== null;
}
