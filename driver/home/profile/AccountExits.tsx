/*
 * Shows two rows: one switches to the passenger's side, the other locks or closes the session.
 * During a workday both look faded and their texts ask the driver to finish first. Switching is
 * then answered with an alert here, while the logout row passes each press on to onLogout.
 */
import { useRouter } from 'expo-router';

import type { BiometricState } from '@/core/session/biometrics';
import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { showKeltoAlert } from '@/core/ui/dialogs';

import { ProfileRow } from './ProfileTiles';

interface Props {
  /** The unit is at work or paused. */
  active: boolean;
  /**
   * The label names the biometric method in the caption of the lock row; it is used only if
   * biometrics are enabled.
   */
  biometrics: Pick<BiometricState, 'enabled' | 'label'>;
  onLogout: () => Promise<unknown>;
}

/** The buttons that lead to the passenger's side and out of the account. */
export function AccountExits({ active, biometrics, onLogout }: Props) {
  const { styles } = useThemed(sheet);
  const router = useRouter();

  function changeMode() {
    // The route is replaced, not pushed, so going back doesn't return to this screen in driver
    // mode.
    if (!active) return router.replace('/mode');
    return showKeltoAlert({
      title: 'Finaliza tu jornada',
      message:
        'Detén tu unidad antes de cambiar a pasajero. Así no interrumpes el seguimiento de tus viajes.',
      tone: 'warning',
      icon: 'car-sport-outline',
    });
  }

  return (
    <>
      <ProfileRow
        accessibilityLabel="Cambiar al modo pasajero"
        icon="swap-horizontal-outline"
        title="Cambiar a pasajero"
        caption={active ? 'Finaliza tu jornada antes de cambiar' : 'Solicita y sigue tus viajes'}
        onPress={changeMode}
        style={active && styles.waiting}
      />
      <ProfileRow
        danger
        icon="log-out-outline"
        {...leaving(active, biometrics)}
        onPress={onLogout}
        style={active && styles.blocked}
      />
    </>
  );
}

/**
 * The workday comes first: while it is active, the biometric setting makes no difference to the
 * texts. Otherwise an enabled biometric login turns closing the session into locking it.
 */
function leaving(active: boolean, { enabled, label }: Props['biometrics']) {
  if (active) {
    return {
      title: 'Finaliza la jornada para salir',
      caption: 'La unidad todavía está transmitiendo ubicación',
    };
  }
  return enabled
    ? { title: 'Bloquear sesión', caption: `Volver a entrar con ${label}` }
    : { title: 'Cerrar sesión', caption: 'Salir de esta cuenta de conductor' };
}

/**
 * These styles only fade the rows. A press still reaches its handler, which is how the alert about
 * the workday can appear.
 */
const sheet = createThemedStyleSheet(() => ({
  waiting: { opacity: 0.75 },
  blocked: { opacity: 0.45 },
}));
