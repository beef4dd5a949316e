import { useRouter } from 'expo-router';

import { trackedUnit } from '@/core/location/driverTracking';
import { useAuth } from '@/core/session/AuthProvider';
import { useKept } from '@/core/tools/useKept';
import { showKeltoAlert, showKeltoConfirm } from '@/core/ui/dialogs';
import { AccountExits } from '@/driver/home/profile/AccountExits';
import { ProfileView } from '@/driver/home/profile/ProfileView';
import type { HomeStore } from '@/driver/home/ways';
import { loadAccount } from '@/driver/home/work/homeAnswers';
import type { HomeData } from '@/driver/home/work/useHomeData';

/** "Perfil", with the sign-out. */
export function ProfileSection({ data, home }: { data: HomeData; home: HomeStore }) {
  const router = useRouter();
  const { user, biometrics, signOut, updateUser } = useAuth();
  const { isRefused, refusal, question, forgetsDevice } = home.ways.leaving;
  const isUnknown = !data.driver && !data.lacksDriverSide;
  // Until the record has arrived, the phone itself knows whether it is at work.
  const tracked = useKept(trackedUnit);
  const isTracking = isUnknown && Boolean(tracked);
  const mustStay = isRefused(data);
  async function leave() {
    if (mustStay || isTracking) return showKeltoAlert(refusal);
    if (question && !(await showKeltoConfirm(question))) return undefined;
    try {
      await signOut({ forgetDevice: forgetsDevice });
    } catch {
      // Another phone has started a workday in the meantime.
      return showKeltoAlert(refusal);
    }
    return router.replace('/');
  }
  if (isUnknown) {
    // The error is shown above. But it must be possible to leave an account that can't be loaded.
    return data.isLoading || tracked === undefined ? null : (
      <AccountExits active={isTracking} biometrics={biometrics} onLogout={leave} />
    );
  }
  return (
    <ProfileView
      driver={data.driver}
      user={user}
      active={mustStay}
      biometrics={biometrics}
      onBalance={() => home.show('ganancias')}
      onSecurity={() => home.set({ sheet: 'security' })}
      onReputation={() => router.push('/reputation')}
      onSupport={() => router.push('/support')}
      onUpdated={loadAccount}
      onSharedAvatarUpdated={(avatarUrl) => updateUser({ avatarUrl })}
      onLogout={leave}
    />
  );
}
