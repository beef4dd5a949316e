import { useRouter } from 'expo-router';

import { useAuth } from '@/core/session/AuthProvider';
import { ProfileView } from '@/driver/home/profile/ProfileView';
import { loadAccount } from '@/driver/home/work/homeAnswers';
import type { HomeStore } from '@/driver/home/work/homeStore';
import type { Work } from '@/driver/home/work/useWork';

import { tellRunning } from './tellRunning';

/** "Perfil", with the way out of the account. */
export function ProfileSection({ work, home }: { work: Work; home: HomeStore }) {
  const router = useRouter();
  const { user, biometrics, signOut, updateUser } = useAuth();
  // The failure above says all: a form with half of the data would erase the rest.
  if (!work.driver) return null;
  async function leave() {
    if (work.active) return tellRunning('Finaliza el recorrido antes de cerrar sesión.');
    await signOut();
    return router.replace('/');
  }
  return (
    <ProfileView
      driver={work.driver}
      user={user}
      active={work.active}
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
