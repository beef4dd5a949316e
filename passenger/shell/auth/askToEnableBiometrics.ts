import { KeltoAlert } from '@/passenger/kit/dialogs/KeltoAlert';

/** Offers biometrics after a sign-in with a password. Closing the dialog counts as "no". */
export const askToEnableBiometrics = (label: string): Promise<boolean> =>
  new Promise((resolve) => {
    KeltoAlert.alert(
      `Activa ${label}`,
      'La próxima vez podrás entrar sin escribir tu contraseña. Kelto no guardará tu contraseña.',
      [
        { text: 'Ahora no', style: 'cancel', onPress: () => resolve(false) },
        { text: 'Activar', onPress: () => resolve(true) },
      ],
      { cancelable: true, onDismiss: () => resolve(false) },
    );
  });
