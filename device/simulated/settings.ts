import { appStateControls } from '@/device/app-state/index.simulated';
import { locationControls } from '@/device/location/index.simulated';
import { notificationsControls } from '@/device/notifications/index.simulated';
import { addStyles, element } from '@/device/page';
import { openDialog } from '@/device/system-alert/dialog';

/**
 * Opens the app's page in the settings of the phone on the desk, where a refusal can be taken back.
 */
export function openPermissionSettings(): void {
  addStyles('phone-settings-styles', STYLES);
  const { foreground, background } = locationControls.permissions();
  const place = choice(
    'Ubicación',
    ['No permitir', 'Solo con la app en uso', 'Permitir todo el tiempo'],
    foreground !== 'granted' ? 0 : background === 'granted' ? 2 : 1,
  );
  const notices = choice(
    'Notificaciones',
    ['No permitir', 'Permitir'],
    notificationsControls.permission() === 'granted' ? 1 : 0,
  );
  const page = element('div', 'phone-settings');
  page.append(place.label, notices.label);

  const leave = () => {
    locationControls.setPermission(
      place.chosen() > 0 ? 'granted' : 'blocked',
      place.chosen() > 1 ? 'granted' : 'denied',
    );
    notificationsControls.setPermission(notices.chosen() > 0 ? 'granted' : 'blocked');
    appStateControls.set('active');
  };
  appStateControls.set('background');
  openDialog({
    title: 'Permisos de Kelto',
    extra: page,
    buttons: [{ text: 'Volver a Kelto', onPress: leave }],
    cancelable: true,
    onDismiss: leave,
  });
}

function choice(name: string, options: string[], selected: number) {
  const label = element('label', '', name);
  const select = element('select');
  select.append(...options.map((text) => element('option', '', text)));
  select.selectedIndex = selected;
  label.append(select);
  return { label, chosen: () => select.selectedIndex };
}

const STYLES = `
.phone-settings { display: grid; gap: 16px; margin-bottom: 16px; }
.phone-settings label { display: grid; gap: 6px; font-weight: 600; }
.phone-settings select { min-height: 48px; padding: 0 8px; border-radius: 12px; font: inherit; }
`;
