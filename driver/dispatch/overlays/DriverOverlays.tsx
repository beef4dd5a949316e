/*
 * Decides where the driver's floating cards may appear, and mounts them together. The user's id is
 * their key, so another account starts with fresh cards.
 */
import { usePathname } from 'expo-router';
import { Fragment } from 'react';

import { isDriverCapable } from '@/core/session/accountRules';
import { useAuth } from '@/core/session/AuthProvider';

import { GlobalAutopilotStatus } from './GlobalAutopilotStatus';
import { GlobalCandidateOffer } from './GlobalCandidateOffer';
import { GlobalRepositionGuidance } from './GlobalRepositionGuidance';

/** The cards that appear over any of the driver's screens. Later ones cover earlier ones. */
export function DriverOverlays() {
  const { user } = useAuth();
  const path = usePathname();
  // Hidden for accounts that can't drive, under any path beginning with `/passenger`, and on
  // `/mode` itself.
  if (!isDriverCapable(user) || path.startsWith('/passenger') || path === '/mode') return null;
  return (
    <Fragment key={user?.id}>
      <GlobalCandidateOffer />
      <GlobalRepositionGuidance />
      <GlobalAutopilotStatus />
    </Fragment>
  );
}
