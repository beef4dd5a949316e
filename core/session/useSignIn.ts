import { useIsFocused } from 'expo-router';
import { useEffect, useRef, useState } from 'react';

import { messageOf } from '@/core/tools/useAction';
import { useClearOnReconnect } from '@/core/tools/useClearOnReconnect';
import type { SessionUser } from '@/domain/session';

import { useAuth } from './AuthProvider';
import { isBiometricCancel } from './biometricOffer';

const PROMPT_DELAY_MS = 350;

interface Ways {
  /** Where a sign-in of this screen leads. When it fails, the form says why. */
  onSignedIn: () => void | Promise<void>;
  /** Where an account belongs that was signed in before the form came up. */
  onAlreadySignedIn: (user: SessionUser) => void;
  askToEnableBiometrics: (label: string) => Promise<boolean>;
  showAlert: (title: string, message: string) => void;
}

/** What the sign-in screens of both modes do alike: one sign-in at a time, by password or biometrics. */
export function useSignIn(ways: Ways) {
  const { user, loading, biometrics, ...session } = useAuth();
  const isInFront = useIsFocused();
  const [error, setError] = useState('');
  const [running, setRunning] = useState<'password' | 'biometrics' | null>(null);
  const isSigningIn = useRef(false);
  useClearOnReconnect(error, () => setError(''));

  // What the last render knew, for work that goes on after the render that began it.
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

  // A sign-in of this screen ends with its own way out: it must not be overtaken here. Under another
  // screen, such as the registration, that one leads on.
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
      // Who has gone elsewhere meanwhile is not called back.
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
        // The last try may have signed in and then failed to open the next screen: the same press then only has
        // to lead there.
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

  /** `silent`: nobody asked for the prompt, so leaving it needs no word. */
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
