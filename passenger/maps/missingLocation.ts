import { links } from '@/device/links';
import { KeltoAlert } from '@/passenger/kit/dialogs/KeltoAlert';

import type { LocationResult, MissingLocation } from './deviceLocation';

/** The problems that the passenger can fix in the phone's settings, and why they should. */
export const IN_SETTINGS = {
  disabled: {
    title: 'La ubicación está desactivada',
    text: 'Actívala en el teléfono para calcular la recogida.',
  },
  denied: {
    title: 'Permite el acceso a tu ubicación',
    text: 'La necesitamos para buscar vehículos cercanos y verificar cobertura.',
  },
} satisfies Partial<Record<MissingLocation['status'], object>>;

/** Tells the passenger why their position can't be shown. */
export function tellWhatIsMissing(location: LocationResult | null): void {
  if (!location || location.status === 'ready') return;
  if (location.status === 'error') {
    KeltoAlert.alert(location.label, 'Inténtalo de nuevo en un momento.');
    return;
  }
  const { title, text } = IN_SETTINGS[location.status];
  KeltoAlert.alert(title, text, [
    { text: 'Ahora no', style: 'cancel' },
    { text: 'Ajustes', onPress: () => void links.openSettings().catch(() => undefined) },
  ]);
}
