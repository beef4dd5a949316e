import { useRouter } from 'expo-router';
import { useState } from 'react';

import { api } from '@/core/api/client';
import { driverDestination } from '@/core/session/accountRules';
import { askToEnableBiometrics } from '@/core/session/biometricOffer';
import { useSignIn } from '@/core/session/useSignIn';
import { systemAlert } from '@/device/system-alert';
import type { SessionUser } from '@/domain/session';

export function useLogin() {
  const router = useRouter();
  const [credential, setCredential] = useState('');
  const [password, setPassword] = useState('');
  const { running, setError, signInWithPassword, signInWithBiometrics, ...signIn } = useSignIn({
    onSignedIn: async () => router.replace(driverDestination(await api<SessionUser>('/auth/me'))),
    onAlreadySignedIn: (user) => router.replace(driverDestination(user)),
    askToEnableBiometrics,
    showAlert: systemAlert.show,
  });

  async function submit() {
    if (running) return;
    if (!credential.trim() || password.length < 6) {
      setError('Ingresa tu correo o teléfono y una contraseña válida.');
      return;
    }
    await signInWithPassword(
      { credential: credential.trim(), password, role: 'DRIVER' },
      'No pudimos iniciar sesión.',
    );
  }

  return {
    biometrics: signIn.biometrics,
    error: signIn.error,
    credential,
    setCredential,
    password,
    setPassword,
    running,
    submit,
    submitBiometric: signInWithBiometrics,
  };
}
