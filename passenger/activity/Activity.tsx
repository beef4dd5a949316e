import { useRouter } from 'expo-router';
import { RefreshControl, ScrollView, View } from 'react-native';

import { isWaiting } from '@/core/data/useScreenQuery';
import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { messageOf } from '@/core/tools/useAction';
import { AppHeader } from '@/passenger/kit/AppHeader';
import { Choices } from '@/passenger/kit/Choices';
import { ErrorState } from '@/passenger/kit/ErrorState';
import { LoadingState } from '@/passenger/kit/LoadingState';
import { OfflineBar } from '@/passenger/kit/OfflineBar';
import { Screen } from '@/passenger/kit/Screen';
import { useUnreadNotifications } from '@/passenger/kit/useUnreadNotifications';

import { Banner } from './Banner';
import { History } from './History';
import type { Period } from './loadActivity';
import { Overview } from './Overview';
import { type ActivityState, useActivity } from './useActivity';

const VIEWS = [
  { key: 'ACTIVITY', label: 'Actividad', icon: 'stats-chart' },
  { key: 'MOVEMENTS', label: 'Movimientos', icon: 'receipt-outline' },
] as const;

const PERIODS: { key: Period; label: string }[] = [
  { key: 7, label: '7 días' },
  { key: 30, label: '30 días' },
  { key: 90, label: '90 días' },
  { key: 365, label: '1 año' },
];

/** What the passenger has spent, and everything that happened in their account. */
export function Activity() {
  const { styles, colors } = useThemed(sheet);
  const router = useRouter();
  const { unreadCount } = useUnreadNotifications();
  const activity = useActivity();
  const { view, days, query } = activity;
  const isOverview = view === 'ACTIVITY';
  const reload = () => void query.refetch();
  return (
    <Screen scroll={false} fill flushBottom>
      <OfflineBar />
      <AppHeader
        compact
        title="Actividad"
        subtitle={isOverview ? 'Tus viajes y gastos' : 'Historial de tu cuenta'}
        unreadCount={unreadCount}
        onNotifications={() => router.push('/passenger/(tabs)/profile/notifications')}
      />
      <Choices areTabs items={VIEWS} value={view} onChange={activity.setView} />
      <ScrollView
        // Each view starts at the top.
        key={view}
        showsVerticalScrollIndicator={false}
        refreshControl={
          <RefreshControl
            refreshing={query.isRefetching}
            onRefresh={reload}
            tintColor={colors.teal}
            colors={[colors.teal]}
          />
        }
        style={styles.scroll}
        contentContainerStyle={styles.content}
      >
        <Choices items={PERIODS} value={days} onChange={activity.setDays} />
        {(query.data?.incompleteSources ?? []).length > 0 && (
          <Banner
            tone="warning"
            icon="alert-circle-outline"
            text="Historial parcial: tus viajes KELTO están disponibles. Algunos movimientos o datos anteriores no se pudieron consultar. Toca para actualizar."
            onPress={reload}
          />
        )}
        {query.isError && query.data && (
          <Banner
            tone="warning"
            icon="cloud-offline-outline"
            text="No se pudo actualizar. Toca para reintentar."
            onPress={reload}
          />
        )}
        <Content activity={activity} />
        <View style={styles.end} />
      </ScrollView>
    </Screen>
  );
}

function Content({ activity }: { activity: ActivityState }) {
  const { view, query } = activity;
  const isOverview = view === 'ACTIVITY';
  if (query.data) {
    return isOverview ? (
      <Overview activity={activity} dashboard={query.data} />
    ) : (
      <History activity={activity} />
    );
  }
  if (isWaiting(query)) {
    return <LoadingState label={isOverview ? 'Cargando actividad…' : 'Cargando movimientos…'} />;
  }
  return (
    <ErrorState
      message={messageOf(query.error, 'No pudimos cargar la información. Revisa tu conexión.')}
      onRetry={() => void query.refetch()}
    />
  );
}

const sheet = createThemedStyleSheet(() => ({
  scroll: { flex: 1, marginTop: 10 },
  content: { gap: 12 },
  // Keeps the end of the page clear of the tab bar's raised button.
  end: { height: 30 },
}));
