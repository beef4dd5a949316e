import { useRouter } from 'expo-router';

import { read } from '@/core/api/read';
import { tell } from '@/core/api/tell';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { useAuth } from '@/core/session/AuthProvider';
import { isBiometricCancel } from '@/core/session/biometricOffer';
import { messageOf } from '@/core/tools/useAction';
import { KeltoAlert } from '@/passenger/kit/dialogs/KeltoAlert';

import { useActionWithAlert } from '../kit/useActionWithAlert';
import { useActionThatSignsOut } from './useActionThatSignsOut';
import { useLogout } from './useLogout';

const PATH = '/client/security';

export interface SecurityOverview {
  activeSessions?: number;
  accountCreatedAt?: string;
}

export function useSecurityPage() {
  const { user, biometrics, ...session } = useAuth();
  const router = useRouter();
  const query = useScreenQuery({
    queryKey: ['security'],
    queryFn: () => read<SecurityOverview>(PATH),
  });
  const finger = useActionWithAlert();
  const { run: attempt } = useActionWithAlert();

  async function activate() {
    try {
      await session.enableBiometricLogin();
      KeltoAlert.alert(
        'Ingreso biométrico activo',
        `La próxima vez podrás entrar con ${biometrics.label}.`,
      );
    } catch (failure) {
      if (!isBiometricCancel(failure)) {
        KeltoAlert.alert('No pudimos activarlo', messageOf(failure));
      }
    }
  }

  const confirmDeactivation = () =>
    KeltoAlert.alert(
      'Desactivar ingreso biométrico',
      'Volverás a ingresar con correo o teléfono y contraseña.',
      [
        { text: 'Cancelar', style: 'cancel' },
        {
          text: 'Desactivar',
          style: 'destructive',
          onPress: () => void finger.run(session.disableBiometricLogin),
        },
      ],
    );

  const leave = useActionThatSignsOut();

  const confirmRevoke = () =>
    KeltoAlert.alert(
      'Cerrar todas las sesiones',
      'Se cerrará tu cuenta en todos los dispositivos, incluido este, y se desactivará el ingreso biométrico.',
      [
        { text: 'Cancelar', style: 'cancel' },
        {
          text: 'Cerrar sesiones',
          style: 'destructive',
          onPress: () =>
            void attempt(() =>
              leave(() => tell(`${PATH}/revoke-sessions`), {
                title: 'Sesiones cerradas',
                message: 'Vuelve a ingresar en este dispositivo.',
              }),
            ),
        },
      ],
    );

  const lock = async () => {
    await session.lockApp();
    router.replace('/');
  };

  const confirmLock = () =>
    KeltoAlert.alert(
      'Bloquear Kelto',
      `La app quedará bloqueada y podrás volver a entrar con ${biometrics.label}.`,
      [
        { text: 'Cancelar', style: 'cancel' },
        { text: 'Bloquear', onPress: () => void attempt(lock) },
      ],
    );

  return {
    query,
    email: user?.email,
    biometrics,
    isFingerBusy: finger.busy,
    toggleBiometrics: () =>
      biometrics.enabled ? confirmDeactivation() : void finger.run(activate),
    confirmRevoke,
    confirmLock,
    logout: useLogout(),
  };
}
