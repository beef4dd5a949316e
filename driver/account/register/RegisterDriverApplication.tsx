import { useQuery } from '@tanstack/react-query';
import { useRouter } from 'expo-router';
import { useEffect, useEffectEvent } from 'react';
import { Text, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';

import { read } from '@/core/api/read';
import { driverQueries } from '@/core/data/queryClient';
import { useAuth } from '@/core/session/AuthProvider';
import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { messageOf } from '@/core/tools/useAction';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';

import { APPLICATION, isWaiting, type KnownApplication, refreshAccount } from '../knownApplication';
import { ApplicationForm } from './ApplicationForm';
import { interruptedDraft } from './draft';

/** Opens the application form, or the right screen for a user who has nothing to fill in. */
export function RegisterDriverApplication() {
  const { styles, colors } = useThemed(sheet);
  const router = useRouter();
  const { user, loading, updateUser } = useAuth();
  const query = useQuery(
    {
      // The form starts from this answer, so read it only once each time the form opens.
      queryKey: ['driver-application-form', user?.id],
      queryFn: async () => {
        const application = (await read<KnownApplication | null>(APPLICATION)) ?? {};
        return { application, draft: await interruptedDraft(user?.id, application) };
      },
      enabled: !!user,
      networkMode: 'always',
      retry: false,
      gcTime: 0,
      staleTime: Infinity,
    },
    driverQueries,
  );
  const { isFetching, error, refetch } = query;
  const { application, draft = null } = query.data ?? {};
  const place = !loading && !user ? 'sign-in' : application && placeFor(application);

  const lead = useEffectEvent(async (to: typeof place) => {
    if (to === 'sign-in') router.replace('/login');
    if (to === 'status') router.replace('/application');
    if (to === 'home') {
      await refreshAccount(user?.id, updateUser);
      router.replace('/home');
    }
  });
  useEffect(() => void lead(place), [place]);

  if (application && (place === 'form' || place === 'correction')) {
    return (
      <ApplicationForm
        key={user?.id}
        application={application}
        isCorrection={place === 'correction'}
        draft={draft}
      />
    );
  }
  if (!error || isFetching) {
    return (
      <View style={styles.page}>
        <Spinner size="large" color={colors.navy} />
      </View>
    );
  }
  return (
    <SafeAreaView style={styles.page}>
      <Icon name="cloud-offline-outline" size={44} color={colors.muted} />
      <Text accessibilityRole="alert" style={styles.text}>
        {messageOf(error, 'No pudimos cargar los datos de tu cuenta.')}
      </Text>
      <Button label="Reintentar" onPress={() => void refetch()} />
      <Button kind="quiet" label="Volver" onPress={() => router.replace('/mode')} />
    </SafeAreaView>
  );
}

function placeFor(application: KnownApplication) {
  const { status, approved, canResubmit } = application;
  if (status === 'APPROVED' || approved === true) return 'home';
  if (isWaiting(application)) return 'status';
  if (status !== 'CHANGES_REQUIRED' && status !== 'REJECTED') return 'form';
  return canResubmit === true ? 'correction' : 'status';
}

const sheet = createThemedStyleSheet((c) => ({
  page: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 14,
    padding: 24,
    backgroundColor: c.bg,
  },
  text: { ...texts.body, fontSize: 15, lineHeight: 21, textAlign: 'center', color: c.text },
}));
