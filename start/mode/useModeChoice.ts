import { useRouter } from 'expo-router';
import { useState } from 'react';

import { stopKeltoNavigationSession } from '@/core/guidance/session';
import { driverDestination, isLegacyDriverOnly } from '@/core/session/accountRules';
import { useAuth } from '@/core/session/AuthProvider';
import {
  getPreferredMode,
  type PreferredMode,
  setPreferredMode,
} from '@/core/session/preferredMode';
import { useAction } from '@/core/tools/useAction';
import { useKept } from '@/core/tools/useKept';
import { within } from '@/core/tools/within';
import type { SessionUser } from '@/domain/session';

import { fetchScreens } from './fetchScreens';
import { assertDriverCanSwitch, assertPassengerCanSwitch } from './modeSwitch';

const FETCH_MS = 700;

/** The choice between the two modes, and the only place that writes it to the device. */
export function useModeChoice() {
  const { user, loading } = useAuth();
  const router = useRouter();
  const stored = useStoredMode(user);
  const [chosen, setChosen] = useState<PreferredMode | null>(null);
  const { busy, error, setError, run } = useAction();

  async function enter(mode: PreferredMode) {
    if (busy || loading) return;
    setChosen(mode);
    await run(async () => {
      if (user) await leaveOtherMode(user, mode);
      await setPreferredMode(mode);
      const next = user ? homeOf(mode, user) : mode === 'driver' ? '/login' : '/passenger/login';
      // If the script takes longer, change screens anyway and let it finish loading there.
      await within(FETCH_MS, fetchScreens(next)).catch(() => undefined);
      router.replace(next);
    }, 'No pudimos confirmar el cambio de modalidad. Revisa la conexión.');
  }

  return {
    /** The mode that is being entered. */
    busy: busy ? chosen : null,
    error,
    clearError: () => setError(''),
    enter,
    /** Whether the session and the device's stored mode are known. */
    isKnown: !loading && stored !== undefined,
    /** Present when a mode is stored. Going back changes nothing, so live work isn't checked. */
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

/**
 * Undefined until the device has answered for this account; null without a stored mode or account.
 */
function useStoredMode(user: SessionUser | null): PreferredMode | null | undefined {
  const mode = useKept(getPreferredMode, user ? String(user.id || user.email) : '');
  return user ? mode : null;
}
