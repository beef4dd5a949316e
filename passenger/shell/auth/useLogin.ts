import { useRouter } from 'expo-router';
import { useForm } from 'react-hook-form';

import { checkedBy, type Problems } from '@/core/forms/form';
import { passengerDestination } from '@/core/session/accountRules';
import { askToEnableBiometrics } from '@/core/session/biometricOffer';
import { useSignIn } from '@/core/session/useSignIn';
import { KeltoAlert } from '@/passenger/kit/dialogs/KeltoAlert';

interface Credentials {
  credential: string;
  password: string;
}

const loginErrors = ({ credential, password }: Credentials): Problems<Credentials> => ({
  credential: credential.trim() ? undefined : 'Escribe tu correo o número de teléfono.',
  password: password ? undefined : 'Escribe tu contraseña.',
});

export function useLogin() {
  const router = useRouter();
  const form = useForm({
    defaultValues: { credential: '', password: '' },
    ...checkedBy(loginErrors),
  });
  const { running, signInWithPassword, ...signIn } = useSignIn({
    onSignedIn: () => router.replace('/passenger/(tabs)'),
    onAlreadySignedIn: (user) => router.replace(passengerDestination(user)),
    askToEnableBiometrics: (label) => askToEnableBiometrics(label, KeltoAlert.alert),
    showAlert: KeltoAlert.alert,
  });

  const submit = form.handleSubmit(({ credential, password }) =>
    signInWithPassword(
      { credential: credential.trim(), password, role: 'CLIENT' },
      'No pudimos iniciar sesión. Revisa tus datos.',
    ),
  );

  return {
    ...signIn,
    running,
    form,
    submit: () => void submit(),
    /** Hands over an e-mail address, so that nobody has to type it twice. */
    openRecovery() {
      const email = form.getValues('credential').trim();
      if (email.includes('@')) router.push({ pathname: '/passenger/forgot', params: { email } });
      else router.push('/passenger/forgot');
    },
  };
}
