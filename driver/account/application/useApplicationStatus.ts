import { useQuery } from '@tanstack/react-query';
import { useNavigation, useRouter } from 'expo-router';
import { useEffect, useEffectEvent } from 'react';

import { read } from '@/core/api/read';
import { driverQueries } from '@/core/data/queryClient';
import { useAuth } from '@/core/session/AuthProvider';
import { messageOf, useAction } from '@/core/tools/useAction';

import { APPLICATION, type KnownApplication, refreshAccount } from '../knownApplication';
import { nextStep, shownStatus } from './statusRules';

/** How long the approval is shown before the home opens. */
const ENTRY_MS = 700;

export function useApplicationStatus() {
  const router = useRouter();
  const navigation = useNavigation();
  const { user, updateUser, signOut } = useAuth();
  const { busy, run } = useAction();
  const query = useQuery(
    {
      queryKey: ['driver-application', user?.id],
      queryFn: async () => (await read<KnownApplication | null>(APPLICATION)) ?? {},
      enabled: !!user,
      networkMode: 'always',
      retry: false,
      gcTime: 0,
      refetchOnMount: 'always',
      refetchOnWindowFocus: false,
      refetchOnReconnect: false,
    },
    driverQueries,
  );
  const { data: answer, isFetching, error, errorUpdateCount, refetch } = query;
  const isUnanswered = !answer && errorUpdateCount > 0;
  const status = shownStatus(answer, user, isUnanswered);
  const isLoading = !answer && !isUnanswered;

  const enterHome = () =>
    run(async () => {
      await refreshAccount(user?.id, updateUser);
      // Don't open the home if the user has gone to another screen in the meantime.
      if (navigation.isFocused()) router.replace('/home');
    });

  const enter = useEffectEvent(() => void enterHome());
  const isIn = answer?.status === 'APPROVED' || answer?.approved === true;
  useEffect(() => {
    if (!isIn) return undefined;
    const timer = setTimeout(() => enter(), ENTRY_MS);
    return () => clearTimeout(timer);
  }, [isIn]);

  const next = isLoading ? null : nextStep(status, answer);
  return {
    answer,
    status,
    isLoading,
    isRefreshing: isFetching && !isLoading,
    error: error && !isFetching ? messageOf(error, 'No pudimos consultar tu postulación.') : '',
    name: answer?.prefill?.name || user?.name,
    refresh: () => void refetch(),
    next,
    busy,
    goOn() {
      if (next?.leadsTo === 'home') void enterHome();
      else if (next) {
        router.push(next.leadsTo === 'correction' ? '/register?edit=1' : '/register');
      }
    },
    changeMode: () => router.replace('/mode'),
    leave: () =>
      run(async () => {
        await signOut({ forgetDevice: true });
        router.replace('/');
      }),
  };
}
