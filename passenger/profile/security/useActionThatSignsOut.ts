import { useRouter } from 'expo-router';

import { ApiError } from '@/core/api/errors';
import { read } from '@/core/api/read';
import { settled } from '@/core/api/settled';
import { useAuth } from '@/core/session/AuthProvider';
import { type DialogTone, showKeltoAlert } from '@/core/ui/dialogs';

interface Farewell {
  title: string;
  message: string;
  tone?: DialogTone;
  buttonText?: string;
}

/**
 * For actions that end every session of the account. The user is signed out at once, and a dialog
 * above the sign-in screen says what has happened.
 */
export function useActionThatSignsOut() {
  const { signOutBy } = useAuth();
  const router = useRouter();
  return async (action: () => Promise<unknown>, farewell: Farewell) => {
    await signOutBy(() => settled(action(), isOver));
    router.replace('/');
    void showKeltoAlert({ tone: 'success', buttonText: 'Continuar', ...farewell });
  };
}

/** After a lost answer, a session that has ended proves that the action was done. */
const isOver = () =>
  read('/client/security').then(
    () => undefined,
    (failure) => (failure instanceof ApiError && failure.status === 401) || undefined,
  );
