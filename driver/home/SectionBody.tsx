import { useRouter } from 'expo-router';
import { useState } from 'react';
import { RefreshControl, ScrollView, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';

import { useAuth } from '@/core/session/AuthProvider';
import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { showKeltoAlert } from '@/core/ui/dialogs';

import { AccountError } from './AccountError';
import { ActivityView } from './activity/ActivityView';
import { BAR_HEIGHT } from './bar/BottomBar';
import { Dashboard } from './dashboard/Dashboard';
import { unitsOf } from './driverProfile';
import { useHomeReservation } from './header/DriverHomeNotices';
import { HomeHeader } from './header/HomeHeader';
import { homeCreditNotice } from './header/homeNotices';
import { ScreenReveal } from './kit/ScreenReveal';
import { BalanceView } from './money/BalanceView';
import { ProfileView } from './profile/ProfileView';
import { chooseTrayecto } from './start/startingDirection';
import { OperateDock } from './trayectos/OperateDock';
import { TrayectosView } from './trayectos/TrayectosView';
import { loadAccount, loadFinance } from './work/homeAnswers';
import type { HomeStore } from './work/homeStore';
import type { Work } from './work/useWork';

interface Props {
  work: Work;
  home: HomeStore;
  unreadAlerts: number;
  onOperate: () => void;
}

/** The section that is open, above the bar. */
export function SectionBody(props: Props) {
  const { styles } = useThemed(sheet);
  const { bottom } = useSafeAreaInsets();
  const { work, home } = props;
  const section = useStore(home, (state) => state.section);
  const paysDebtFirst = useStore(home, (state) => state.paysDebtFirst);
  const error = <AccountError section={section} text={work.accountError} />;
  const host = [styles.host, { marginBottom: BAR_HEIGHT + bottom }];

  if (section === 'ganancias') {
    return (
      <View style={host}>
        {error}
        <BalanceView
          prioritizeDebtPayment={paysDebtFirst}
          finance={work.finance}
          error={work.financeError}
          refreshing={work.isFinanceLoading}
          onEditPayout={() => home.set({ sheet: 'payout' })}
          onRefresh={() => void loadFinance()}
        />
      </View>
    );
  }
  if (section === 'actividad') {
    return (
      <View style={host}>
        {error}
        <ActivityView
          activity={work.activity}
          finance={work.finance}
          refreshing={work.isLoading}
          onBalance={() => home.show('ganancias')}
          onRefresh={() => void loadAccount()}
        />
      </View>
    );
  }
  if (section === 'inicio') return <Start {...props}>{error}</Start>;
  return (
    <Page key={section}>
      {error}
      <ScreenReveal style={styles.section}>
        {section === 'zonas' ? <Trayectos {...props} /> : <Profile {...props} />}
      </ScreenReveal>
    </Page>
  );
}

function Start({ work, home, unreadAlerts, children }: Props & { children: React.ReactNode }) {
  const { styles } = useThemed(sheet);
  const { bottom } = useSafeAreaInsets();
  const { height } = useWindowDimensions();
  const { approved, finance, financeError, user, driver } = work;
  const reservation = useHomeReservation(approved, String(user?.id ?? ''));
  const credit = approved
    ? homeCreditNotice(
        finance?.financialPolicy ?? null,
        finance?.amountDueToKeltoUsd,
        financeError !== '',
      )
    : null;
  const isShort = height < 860 || credit !== null || reservation !== null;
  const { levelKey, label, percent } = finance?.commission ?? {};
  const name = driver?.user?.name || user?.name || 'Conductor';
  return (
    <ScrollView
      scrollEnabled={isShort}
      showsVerticalScrollIndicator={false}
      contentContainerStyle={[styles.page, styles.filling, { paddingBottom: 72 + bottom }]}
    >
      <HomeHeader
        firstName={name.trim().split(/\s/)[0] || 'Conductor'}
        avatarUrl={work.photo}
        // An account that could not be read is not a refused one.
        approved={approved || !driver}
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
          work={work}
          home={home}
          credit={credit}
          reservation={reservation}
          short={isShort}
        />
      </ScreenReveal>
    </ScrollView>
  );
}

function Page({ children }: { children: React.ReactNode }) {
  const { styles, colors } = useThemed(sheet);
  const { bottom } = useSafeAreaInsets();
  const [isPulled, setIsPulled] = useState(false);
  const refresh = () => {
    setIsPulled(true);
    void loadAccount().finally(() => setIsPulled(false));
  };
  return (
    <ScrollView
      keyboardShouldPersistTaps="handled"
      refreshControl={
        <RefreshControl refreshing={isPulled} onRefresh={refresh} tintColor={colors.tealDark} />
      }
      contentContainerStyle={[styles.page, styles.below, { paddingBottom: 96 + bottom }]}
    >
      {children}
    </ScrollView>
  );
}

function Trayectos({ work, home, onOperate }: Props) {
  const busy = useStore(home, (state) => state.busy);
  const { unit, trayecto, direction, online, paused, active } = work;
  // The failure above says all: nothing is known about units.
  if (!work.driver) return null;
  return (
    <>
      <TrayectosView
        units={unitsOf(work.driver)}
        selected={unit}
        online={online}
        paused={paused}
        trayectos={work.trayectos}
        coverage={work.coverage}
        recommendedId={work.recommendedId}
        selectedTrayectoId={trayecto?.id ?? ''}
        selectedWorkZone={direction}
        workZones={work.zones}
        loadError={work.trayectosError}
        onChooseUnit={({ id }) =>
          !active || id === unit?.id
            ? home.set({ unitId: id })
            : tellRunning('Finaliza el recorrido actual antes de cambiar de unidad.')
        }
        onChooseTrayecto={(chosen) => void chooseTrayecto(chosen, work, home)}
      />
      <OperateDock
        selected={unit}
        selectedTrayecto={trayecto}
        selectedZone={direction}
        approved={work.approved}
        online={online}
        paused={paused}
        working={busy}
        hasPhoto={work.photo !== ''}
        onProfile={() => home.show('perfil')}
        onGoHome={() => home.show('inicio')}
        onOpenOperation={onOperate}
      />
    </>
  );
}

function Profile({ work, home }: Props) {
  const router = useRouter();
  const { user, biometrics, signOut, updateUser } = useAuth();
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

const tellRunning = (message: string) =>
  void showKeltoAlert({
    title: 'Recorrido en curso',
    message,
    tone: 'warning',
    icon: 'car-sport-outline',
  });

const COLUMN = {
  width: '100%',
  maxWidth: 600,
  alignSelf: 'center',
  paddingHorizontal: 14,
} as const;

const sheet = createThemedStyleSheet(() => ({
  host: { flex: 1, ...COLUMN, paddingTop: 9 },
  page: COLUMN,
  below: { paddingTop: 14 },
  filling: { flexGrow: 1 },
  section: { gap: 14 },
}));
