import { useIsFocused, useRouter } from 'expo-router';
import { useEffect, useRef, useState } from 'react';

import { api } from '@/core/api/client';
import { driverDestination } from '@/core/session/accountRules';
import { useAuth } from '@/core/session/AuthProvider';
import { askToEnableBiometrics, isBiometricCancel } from '@/core/session/biometricOffer';
import { systemAlert } from '@/device/system-alert';
import type { SessionUser } from '@/domain/session';

const PROMPT_DELAY_MS = 350;

type Way = 'password' | 'biometrics';

export function useLogin() {
  const { user, loading, biometrics, ...session } = useAuth();
  const router = useRouter();
  const isInFront = useIsFocused();
  const [credential, setCredential] = useState('');
  const [password, setPassword] = useState('');
  const [error, setError] = useState('');
  const [running, setRunning] = useState<Way | null>(null);
  const isSigningIn = useRef(false);

  // A sign-in of this screen ends with its own way out: it must not be overtaken here. Under another
  // screen, such as the registration, that one leads on.
  useEffect(() => {
    if (!loading && user && isInFront && !isSigningIn.current) {
      router.replace(driverDestination(user));
    }
  }, [loading, user, isInFront, router]);

  /** One sign-in at a time; each ends on the screen that the account may see. */
  async function enter(
    way: Way,
    signIn: () => Promise<void>,
    textOf: (failure: unknown) => string,
  ) {
    if (isSigningIn.current) return;
    isSigningIn.current = true;
    setRunning(way);
    setError('');
    try {
      await signIn();
      router.replace(driverDestination(await api<SessionUser>('/auth/me')));
    } catch (failure) {
      setError(textOf(failure));
    } finally {
      isSigningIn.current = false;
      setRunning(null);
    }
  }

  async function submit() {
    if (isSigningIn.current) return;
    if (!credential.trim() || password.length < 6) {
      setError('Ingresa tu correo o teléfono y una contraseña válida.');
      return;
    }
    await enter(
      'password',
      async () => {
        await session.signIn(credential.trim(), password, 'DRIVER');
        await offerBiometrics();
      },
      (failure) => messageOf(failure) || 'No pudimos iniciar sesión.',
    );
  }

  async function offerBiometrics() {
    const { available, enabled, label } = now.current.biometrics;
    if (!available || enabled || !(await askToEnableBiometrics(label))) return;
    try {
      await session.enableBiometricLogin();
    } catch (failure) {
      if (isBiometricCancel(failure)) return;
      systemAlert.show('No pudimos activar la biometría', messageOf(failure));
    }
  }

  /** `silent`: nobody asked for the prompt, so leaving it needs no word. */
  const submitBiometric = (silent: boolean) =>
    enter('biometrics', session.signInWithBiometrics, (failure) =>
      silent && isBiometricCancel(failure)
        ? ''
        : messageOf(failure) || 'No pudimos completar el ingreso biométrico.',
    );

  // For what runs on after the render that began it.
  const now = useRef({ biometrics, submitBiometric });
  useEffect(() => {
    now.current = { biometrics, submitBiometric };
  });

  const wasPrompted = useRef(false);
  const mayPrompt =
    !loading && isInFront && !biometrics.checking && biometrics.enabled && biometrics.available;
  useEffect(() => {
    if (!mayPrompt || wasPrompted.current) return;
    wasPrompted.current = true;
    const timer = setTimeout(() => void now.current.submitBiometric(true), PROMPT_DELAY_MS);
    return () => clearTimeout(timer);
  }, [mayPrompt]);

  return {
    biometrics,
    credential,
    setCredential,
    password,
    setPassword,
    error,
    running,
    submit,
    submitBiometric: () => submitBiometric(false),
  };
}

const messageOf = (failure: unknown) => (failure as Error | null)?.message ?? '';
