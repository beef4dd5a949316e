import { useRouter } from 'expo-router';
import { useEffect, useState } from 'react';

import { stopKeltoNavigationSession } from '@/core/navigation/session';
import { driverDestination, isLegacyDriverOnly } from '@/core/session/accountRules';
import { useAuth } from '@/core/session/AuthProvider';
import {
  getPreferredMode,
  type PreferredMode,
  setPreferredMode,
} from '@/core/session/preferredMode';
import type { SessionUser } from '@/domain/session';

import { assertDriverCanSwitch, assertPassengerCanSwitch } from './modeSwitch';

/** The choice between the two modes, and the only place that writes it to the device. */
export function useModeChoice() {
  const { user, loading } = useAuth();
  const router = useRouter();
  const stored = useStoredMode(user);
  const [busy, setBusy] = useState<PreferredMode | null>(null);
  const [error, setError] = useState('');

  async function enter(mode: PreferredMode) {
    if (busy || loading) return;
    setError('');
    setBusy(mode);
    try {
      if (user) await leaveOtherMode(user, mode);
      await setPreferredMode(mode);
      if (user) router.replace(homeOf(mode, user));
      else router.replace(mode === 'driver' ? '/login' : '/passenger/login');
    } catch (failure) {
      setError(
        (failure as Error | null)?.message ||
          'No pudimos confirmar el cambio de modalidad. Revisa la conexión.',
      );
    } finally {
      setBusy(null);
    }
  }

  return {
    busy,
    error,
    clearError: () => setError(''),
    enter,
    /** The session and the account's stored mode are known. */
    isKnown: !loading && stored !== undefined,
    /** Present when there is a mode to go back to. Nothing changes by it, so nothing is tested. */
    returnToPrevious: user && stored ? () => router.replace(homeOf(stored, user)) : undefined,
  };
}

const homeOf = (mode: PreferredMode, user: SessionUser) =>
  mode === 'passenger' ? '/passenger' : driverDestination(user);

async function leaveOtherMode(user: SessionUser, next: PreferredMode): Promise<void> {
  if (next === 'driver') return assertPassengerCanSwitch(user);
  if (isLegacyDriverOnly(user)) {
    throw new Error(
      'Esta cuenta antigua solo tiene modalidad conductor. Debemos vincularla con tu cuenta pasajero antes de cambiar.',
    );
  }
  await assertDriverCanSwitch(user);
  await stopKeltoNavigationSession();
}

/** Undefined until the device has answered for this account; null without a stored mode or account. */
function useStoredMode(user: SessionUser | null): PreferredMode | null | undefined {
  const account = user && String(user.id || user.email || 'account');
  const [read, setRead] = useState<{ account: string; mode: PreferredMode | null }>();

  useEffect(() => {
    if (!account) return;
    let isCurrent = true;
    getPreferredMode()
      .catch(() => null)
      .then((mode) => isCurrent && setRead({ account, mode }));
    return () => {
      isCurrent = false;
    };
  }, [account]);

  if (!account) return null;
  return read?.account === account ? read.mode : undefined;
}
