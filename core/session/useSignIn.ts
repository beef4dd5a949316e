import { useIsFocused } from 'expo-router';
import { useEffect, useRef, useState } from 'react';

import { messageOf } from '@/core/tools/useAction';
import { useClearOnReconnect } from '@/core/tools/useClearOnReconnect';
import type { SessionUser } from '@/domain/session';

import { useAuth } from './AuthProvider';
import { isBiometricCancel } from './biometricOffer';

const PROMPT_DELAY_MS = 350;

interface Ways {
  /** Opens the next screen after a sign-in here. If that fails, the form shows why. */
  onSignedIn: () => void | Promise<void>;
  /** Opens the right screen for a user who is already signed in. */
  onAlreadySignedIn: (user: SessionUser) => void;
  askToEnableBiometrics: (label: string) => Promise<boolean>;
  showAlert: (title: string, message: string) => void;
}

/** Shared by the sign-in screens of both modes. Allows only one sign-in at a time. */
export function useSignIn(ways: Ways) {
  const { user, loading, biometrics, ...session } = useAuth();
  const isInFront = useIsFocused();
  const [error, setError] = useState('');
  const [running, setRunning] = useState<'password' | 'biometrics' | null>(null);
  const isSigningIn = useRef(false);
  useClearOnReconnect(error, () => setError(''));

  // The values of the latest render, for work that was started by an earlier one.
  const now = useRef({ ways, biometrics, signInWithBiometrics });
  useEffect(() => {
    now.current = { ways, biometrics, signInWithBiometrics };
  });
  const isOpen = useRef(true);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);

  // Leave this screen if somebody is signed in. But a sign-in on this screen opens the next one
  // itself, and so does any screen on top of it, such as the registration.
  useEffect(() => {
    if (!loading && user && isInFront && !isSigningIn.current) {
      now.current.ways.onAlreadySignedIn(user);
    }
  }, [loading, user, isInFront]);

  async function enter(
    way: 'password' | 'biometrics',
    signIn: () => Promise<void>,
    textOf: (failure: unknown) => string,
  ) {
    if (isSigningIn.current) return;
    isSigningIn.current = true;
    setRunning(way);
    setError('');
    try {
      await signIn();
      // Don't navigate if the user has left this screen in the meantime.
      if (isOpen.current) await now.current.ways.onSignedIn();
    } catch (failure) {
      setError(textOf(failure));
    } finally {
      isSigningIn.current = false;
      setRunning(null);
    }
  }

  const signedIn = useRef('');
  const signInWithPassword = (
    { credential, password, role }: PasswordSignIn,
    unknownFailure: string,
  ) =>
    enter(
      'password',
      async () => {
        // The last try may have signed in but failed to open the next screen. Then only open it.
        const given = JSON.stringify([credential, password]);
        if (user && signedIn.current === given) return;
        await session.signIn(credential, password, role);
        signedIn.current = given;
        if (isOpen.current) await offerBiometrics();
      },
      (failure) => messageOf(failure, unknownFailure),
    );

  async function offerBiometrics() {
    const { available, enabled, label } = now.current.biometrics;
    if (!available || enabled || !(await ways.askToEnableBiometrics(label))) return;
    try {
      await session.enableBiometricLogin();
    } catch (failure) {
      if (isBiometricCancel(failure)) return;
      ways.showAlert('No pudimos activar la biometría', messageOf(failure));
    }
  }

  /** `silent`: the user didn't ask for this prompt, so cancelling it shows no message. */
  function signInWithBiometrics(silent = false) {
    return enter('biometrics', session.signInWithBiometrics, (failure) =>
      silent && isBiometricCancel(failure)
        ? ''
        : messageOf(failure, 'No pudimos completar el ingreso biométrico.'),
    );
  }

  const wasPrompted = useRef(false);
  const mayPrompt =
    !loading && isInFront && !biometrics.checking && biometrics.enabled && biometrics.available;
  useEffect(() => {
    if (!mayPrompt || wasPrompted.current) return;
    wasPrompted.current = true;
    const timer = setTimeout(() => void now.current.signInWithBiometrics(true), PROMPT_DELAY_MS);
    return () => clearTimeout(timer);
  }, [mayPrompt]);

  return {
    biometrics,
    isInFront,
    error,
    setError,
    running,
    signInWithPassword,
    signInWithBiometrics: () => signInWithBiometrics(),
  };
}

interface PasswordSignIn {
  credential: string;
  password: string;
  role: SessionUser['role'];
}
