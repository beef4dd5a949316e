import { useRouter } from 'expo-router';
import { useState } from 'react';

import { useSignIn } from '@/core/session/useSignIn';

import { KeltoAlert } from '../dialogs/KeltoAlert';
import { passengerDestination } from '../passengerEntry';
import { askToEnableBiometrics } from './askToEnableBiometrics';

interface FieldErrors {
  credential?: string;
  password?: string;
}

export function useLogin() {
  const router = useRouter();
  const [credential, setCredential] = useState('');
  const [password, setPassword] = useState('');
  const [errors, setErrors] = useState<FieldErrors>({});
  const { running, signInWithPassword, ...signIn } = useSignIn({
    onSignedIn: () => router.replace('/passenger/(tabs)'),
    onAlreadySignedIn: (user) => router.replace(passengerDestination(user)),
    askToEnableBiometrics,
    showAlert: KeltoAlert.alert,
  });

  function submit() {
    if (running) return;
    const found = loginErrors(credential, password);
    setErrors(found);
    if (Object.keys(found).length > 0) return;
    void signInWithPassword(
      { credential: credential.trim(), password, role: 'CLIENT' },
      'No pudimos iniciar sesión. Revisa tus datos.',
    );
  }

  return {
    ...signIn,
    running,
    errors,
    credential,
    changeCredential(text: string) {
      setCredential(text);
      setErrors(({ password }) => ({ password }));
    },
    password,
    changePassword(text: string) {
      setPassword(text);
      setErrors(({ credential }) => ({ credential }));
    },
    submit,
    /** An e-mail address goes along, so that nobody types it twice. */
    openRecovery() {
      const email = credential.trim();
      if (email.includes('@')) router.push({ pathname: '/passenger/forgot', params: { email } });
      else router.push('/passenger/forgot');
    },
  };
}

function loginErrors(credential: string, password: string): FieldErrors {
  const errors: FieldErrors = {};
  if (!credential.trim()) errors.credential = 'Escribe tu correo o número de teléfono.';
  if (!password) errors.password = 'Escribe tu contraseña.';
  return errors;
}
