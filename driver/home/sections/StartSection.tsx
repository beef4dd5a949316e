import type { ReactNode } from 'react';
import { ScrollView, useWindowDimensions } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Dashboard } from '@/driver/home/dashboard/Dashboard';
import { useHomeReservation } from '@/driver/home/header/DriverHomeNotices';
import { HomeHeader } from '@/driver/home/header/HomeHeader';
import { homeCreditNotice } from '@/driver/home/header/homeNotices';
import { ScreenReveal } from '@/driver/home/kit/ScreenReveal';
import type { HomeStore } from '@/driver/home/ways';
import type { HomeData } from '@/driver/home/work/useHomeData';

import { COLUMN } from './column';

interface Props {
  data: HomeData;
  home: HomeStore;
  unreadAlerts: number;
  onOperate: () => void;
  /** Shown between the header and the dashboard. */
  children: ReactNode;
}

/** In lower windows, the page scrolls. */
const ROOMY_HEIGHT = 860;

/** "Inicio": the driver's name and the dashboard, which fills the window if there is room. */
export function StartSection({ data, home, unreadAlerts, onOperate, children }: Props) {
  const { styles } = useThemed(sheet);
  const { bottom } = useSafeAreaInsets();
  const { height } = useWindowDimensions();
  const { approved, finance, user, driver } = data;
  const reservation = useHomeReservation(approved, String(user?.id ?? ''));
  const credit = approved ? creditNotice(data) : null;
  const isShort = height < ROOMY_HEIGHT || credit !== null || reservation !== null;
  const { levelKey, label, percent } = finance?.commission ?? {};
  const name = driver?.user?.name || user?.name || 'Conductor';
  return (
    <ScrollView
      // With large text, or on a phone that is only a little too low, it scrolls anyway.
      alwaysBounceVertical={false}
      showsVerticalScrollIndicator={false}
      contentContainerStyle={[styles.page, { paddingBottom: 72 + bottom }]}
    >
      <HomeHeader
        firstName={name.trim().split(/\s/)[0] || 'Conductor'}
        avatarUrl={data.photo}
        // An account that couldn't be loaded isn't one that awaits approval.
        approved={approved || (!driver && !data.lacksDriverSide)}
        unreadAlerts={unreadAlerts}
        reputationLevelKey={levelKey}
        reputationLabel={label}
        reputationPercent={percent}
        onProfile={() => home.show('perfil')}
        onAlerts={home.openAlerts}
      />
      {children}
      <ScreenReveal style={!isShort && styles.filling}>
        <Dashboard
          data={data}
          home={home}
          credit={credit}
          reservation={reservation}
          short={isShort}
          onOperate={onOperate}
        />
      </ScreenReveal>
    </ScrollView>
  );
}

const creditNotice = ({ finance, financeError }: Pick<HomeData, 'finance' | 'financeError'>) =>
  homeCreditNotice(
    finance?.financialPolicy ?? null,
    finance?.amountDueToKeltoUsd,
    financeError !== '',
  );

const sheet = createThemedStyleSheet(() => ({
  page: { ...COLUMN, flexGrow: 1 },
  filling: { flexGrow: 1 },
}));
