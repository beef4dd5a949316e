import { useState } from 'react';
import { View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';

import { api } from '@/core/api/client';
import { driverKeys } from '@/core/data/keys';
import { driverQueries } from '@/core/data/queryClient';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import type { DriverActivity } from '@/domain/drivers';
import type { DriverFinance } from '@/domain/finance';
import { ActivityView } from '@/driver/home/activity/ActivityView';
import { Choices } from '@/driver/home/kit/Choices';
import { BalanceView } from '@/driver/home/money/BalanceView';
import { PayoutModal } from '@/driver/home/money/PayoutModal';

import ConstructionScreen from './ConstructionScreen';

const SECTIONS = { inicio: 'Inicio', ganancias: 'Ganancias', actividad: 'Actividad' };

/** Holds the place of the home until its unit, trayectos and vehicle are built: shows its sections. */
export function ProvisionalHome() {
  const { styles } = useThemed(sheet);
  const [section, setSection] = useState<keyof typeof SECTIONS>('inicio');
  const [isPayoutOpen, setIsPayoutOpen] = useState(false);
  const finance = useScreenQuery(
    { queryKey: driverKeys.finance, queryFn: () => api<DriverFinance>('/driver/finance') },
    driverQueries,
  );
  const activity = useScreenQuery(
    { queryKey: driverKeys.activity, queryFn: () => api<DriverActivity>('/driver/activity') },
    driverQueries,
  );
  return (
    <SafeAreaView style={styles.screen}>
      <View style={styles.section}>
        {section === 'inicio' && <ConstructionScreen />}
        {section === 'ganancias' && (
          <BalanceView
            finance={finance.data}
            error={finance.error?.message ?? ''}
            refreshing={finance.isFetching}
            onEditPayout={() => setIsPayoutOpen(true)}
            onRefresh={() => void finance.refetch()}
          />
        )}
        {section === 'actividad' && (
          <ActivityView
            activity={activity.data}
            finance={finance.data}
            refreshing={activity.isFetching}
            onBalance={() => setSection('ganancias')}
            onRefresh={() => void activity.refetch()}
          />
        )}
      </View>
      <Choices choices={SECTIONS} chosen={section} onChoose={setSection} />
      <PayoutModal
        open={isPayoutOpen}
        finance={finance.data}
        onClose={() => setIsPayoutOpen(false)}
        onDone={() => {
          setIsPayoutOpen(false);
          return finance.refetch();
        }}
      />
    </SafeAreaView>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  screen: { flex: 1, paddingHorizontal: 14, backgroundColor: c.bg },
  section: { flex: 1, paddingTop: 9 },
}));
