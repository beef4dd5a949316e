/*
 * Shows one of four home sections at a time, with a bar for switching between them and three
 * sheets that open over any section. Profile, finance and activity are fetched here rather than in
 * the sections, so the answers outlive a switch and several sections can share them. The sections
 * hold no navigation of their own: they call back, and this component changes the section, opens a
 * sheet or moves to another route. Push notifications are gathered in memory while it is mounted,
 * for the header's count and the alerts sheet.
 */
import { useRouter } from 'expo-router';
import { useEffect, useState } from 'react';
import { ScrollView, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';

import { api } from '@/core/api/client';
import { driverKeys } from '@/core/data/keys';
import { driverQueries } from '@/core/data/queryClient';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { type DriverNotificationEvent, subscribeDriverNotifications } from '@/core/push/driverPush';
import { useAuth } from '@/core/session/AuthProvider';
import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import type { DriverActivity } from '@/domain/drivers';
import type { DriverFinance } from '@/domain/finance';
import { ActivityView } from '@/driver/home/activity/ActivityView';
import type { DriverProfile } from '@/driver/home/driverProfile';
import { AlertsModal } from '@/driver/home/header/AlertsModal';
import DriverHomeNotices, { useHomeReservation } from '@/driver/home/header/DriverHomeNotices';
import { HomeHeader } from '@/driver/home/header/HomeHeader';
import { homeCreditNotice } from '@/driver/home/header/homeNotices';
import { SecurityModal } from '@/driver/home/header/SecurityModal';
import { Choices } from '@/driver/home/kit/Choices';
import { BalanceView } from '@/driver/home/money/BalanceView';
import { PayoutModal } from '@/driver/home/money/PayoutModal';
import { driverPhotoUrl } from '@/driver/home/profile/photoAddress';
import { ProfileView } from '@/driver/home/profile/ProfileView';

import ConstructionScreen from './ConstructionScreen';

/**
 * The keys are the names of the sections and also give the section state its type, so a section
 * added here must get its own branch in the render below, or choosing it shows an empty area.
 */
const SECTIONS = {
  inicio: 'Inicio',
  ganancias: 'Ganancias',
  actividad: 'Actividad',
  perfil: 'Perfil',
};

/** Holds the place of the home until its unit, trayectos and vehicle are built: shows its sections. */
export function ProvisionalHome() {
  const { styles } = useThemed(sheet);
  const router = useRouter();
  // The rest, `session`, is used for the two functions that turn biometric login on and off.
  const { user, biometrics, updateUser, signOut, ...session } = useAuth();
  const [section, setSection] = useState<keyof typeof SECTIONS>('inicio');
  // Tells the balance section to put paying the debt first. It is true only after arriving through
  // a credit notice that can be paid.
  const [isPaying, setIsPaying] = useState(false);
  // One value for all three sheets, so at most one can be open; null means none.
  const [sheetName, setSheetName] = useState<'payout' | 'alerts' | 'security' | null>(null);
  const [pushAlerts, setPushAlerts] = useState<DriverNotificationEvent[]>([]);
  // Puts the newest event first. The updater form reads the current list, so the effect can
  // subscribe once and not miss earlier events. The returned unsubscribe function runs when the
  // home unmounts.
  useEffect(
    () => subscribeDriverNotifications((event) => setPushAlerts((last) => [event, ...last])),
    [],
  );

  const me = useHomeAnswer<DriverProfile>(driverKeys.me, '/driver/me');
  const finance = useHomeAnswer<DriverFinance>(driverKeys.finance, '/driver/finance');
  const activity = useHomeAnswer<DriverActivity>(driverKeys.activity, '/driver/activity');
  const driver = me.data ?? null;
  // False while the profile is loading or has failed, so a credit notice or a reservation doesn't
  // appear before approval is known.
  const approved = driver?.approved === true;
  // Hooks must run on every render, so the condition is passed in as an argument instead of
  // wrapped around the call.
  const reservation = useHomeReservation(section === 'inicio' && approved, user?.id ?? '');
  // The empty object stands in until finance has an answer; the three values are then undefined
  // instead of the destructuring throwing.
  const { commission, financialPolicy, amountDueToKeltoUsd } = finance.data ?? {};
  const credit = homeCreditNotice(financialPolicy, amountDueToKeltoUsd, finance.isError);
  const closeSheet = () => setSheetName(null);
  // Choosing a section by any route clears the wish to pay. Otherwise someone who came through a
  // credit notice, left and came back would still see the debt first.
  const open = (next: typeof section) => {
    setIsPaying(false);
    setSection(next);
  };

  // The greeting uses the first word of the profile's name, or of the session's name until the
  // profile arrives: `Ana Ruiz Soto` gives `Ana`. With neither name it is an empty string.
  return (
    <SafeAreaView style={styles.screen}>
      <View style={styles.section}>
        {section === 'inicio' && (
          <>
            <HomeHeader
              firstName={(driver?.user?.name ?? user?.name ?? '').split(' ')[0] ?? ''}
              avatarUrl={driverPhotoUrl(driver)}
              approved={approved}
              unreadAlerts={pushAlerts.length}
              reputationLevelKey={commission?.levelKey}
              reputationLabel={commission?.label}
              reputationPercent={commission?.percent}
              onProfile={() => open('perfil')}
              onAlerts={() => setSheetName('alerts')}
            />
            <DriverHomeNotices
              credit={approved ? credit : null}
              reservation={reservation}
              onCredit={() => {
                // The order matters: `open` sets `isPaying` to false, and the next line then has
                // the last word. React applies both in one render, so a payable credit opens the
                // section with `isPaying` true. Swapped, it would always end up false.
                open('ganancias');
                setIsPaying(credit?.payable === true);
              }}
            />
            <ConstructionScreen />
          </>
        )}
        {section === 'ganancias' && (
          <BalanceView
            finance={finance.data}
            error={finance.error?.message ?? ''}
            refreshing={finance.isFetching}
            prioritizeDebtPayment={isPaying}
            onEditPayout={() => setSheetName('payout')}
            onRefresh={() => void finance.refetch()}
          />
        )}
        {section === 'actividad' && (
          <ActivityView
            activity={activity.data}
            finance={finance.data}
            refreshing={activity.isFetching}
            onBalance={() => open('ganancias')}
            onRefresh={() => void activity.refetch()}
          />
        )}
        {section === 'perfil' && (
          <ScrollView showsVerticalScrollIndicator={false} contentContainerStyle={styles.profile}>
            <ProfileView
              driver={driver}
              user={user}
              active={driver?.units?.some(({ activeSession }) => activeSession) === true}
              biometrics={biometrics}
              onBalance={() => open('ganancias')}
              onSecurity={() => setSheetName('security')}
              onReputation={() => router.push('/reputation')}
              onSupport={() => router.push('/support')}
              onUpdated={me.refetch}
              onSharedAvatarUpdated={(avatarUrl) => updateUser({ avatarUrl })}
              onLogout={() => signOut().then(() => router.replace('/'))}
            />
          </ScrollView>
        )}
      </View>
      <Choices choices={SECTIONS} chosen={section} onChoose={open} />
      <PayoutModal
        open={sheetName === 'payout'}
        finance={finance.data}
        onClose={closeSheet}
        onDone={() => {
          // The sheet closes at once, without waiting for the new figures. The promise is returned
          // so that the caller can wait for them.
          closeSheet();
          return finance.refetch();
        }}
      />
      <AlertsModal
        open={sheetName === 'alerts'}
        appAlerts={[]}
        pushAlerts={pushAlerts}
        operationalNotice="Tu unidad está fuera de línea"
        onClearPush={() => setPushAlerts([])}
        onClose={closeSheet}
      />
      <SecurityModal
        open={sheetName === 'security'}
        biometrics={biometrics}
        onEnable={session.enableBiometricLogin}
        onDisable={session.disableBiometricLogin}
        onClose={closeSheet}
      />
    </SafeAreaView>
  );
}

/**
 * The comma after `Answer` keeps the parser from reading the type parameter as a JSX tag. The type
 * is the caller's word for what the path returns; nothing here checks the answer against it. The
 * key decides which cached answer is used, so a key must always go with the same path.
 */
const useHomeAnswer = <Answer,>(queryKey: readonly string[], path: string) =>
  useScreenQuery({ queryKey, queryFn: () => api<Answer>(path) }, driverQueries);

const sheet = createThemedStyleSheet((c) => ({
  screen: { flex: 1, paddingHorizontal: 14, backgroundColor: c.bg },
  section: { flex: 1, paddingTop: 9 },
  profile: { paddingBottom: 18 },
}));
