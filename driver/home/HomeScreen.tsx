import { useLocalSearchParams } from 'expo-router';
import { useEffect, useState } from 'react';
import { View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { useStore } from 'zustand';

import { useAuth } from '@/core/session/AuthProvider';
import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { useOpenOperation } from '@/core/tools/useOpenOperation';
import { KeltoBackground } from '@/core/ui/KeltoBackground';
import { Spinner } from '@/core/ui/Spinner';

import { BottomBar } from './bar/BottomBar';
import { AlertsModal } from './header/AlertsModal';
import { SecurityModal } from './header/SecurityModal';
import { PayoutModal } from './money/PayoutModal';
import { SectionBody } from './sections/SectionBody';
import type { HomeWays } from './ways';
import { homeAlerts, operationalNotice } from './work/homeAlerts';
import { loadFinance } from './work/homeAnswers';
import { createHomeStore, SECTIONS } from './work/homeStore';
import { useHomeData } from './work/useHomeData';
import { useKnownApproval } from './work/useKnownApproval';

/** The driver's main screen. It stays open under the operation screen. */
export function HomeScreen({ ways }: { ways: HomeWays }) {
  const { styles, colors } = useThemed(sheet);
  const open = useOpenOperation();
  const { biometrics, enableBiometricLogin, disableBiometricLogin } = useAuth();
  const [home] = useState(() => createHomeStore(ways));
  const { section, sheet: openSheet, pushAlerts, hearsAlerts, alertsSeen } = useStore(home);
  const data = useHomeData(home);
  const { finance, passengers } = data;
  useKnownApproval(data.approved);
  // A paused unit counts, too: its passengers get off and its workday ends on the operation screen.
  const isUnderWay = data.active;
  const { Duties } = ways;

  const wanted = useLocalSearchParams().section;
  useEffect(() => {
    const named = SECTIONS.find((each) => each === wanted);
    if (named) home.show(named);
  }, [home, wanted]);

  // No alert tells the driver of a passenger who cancels while the app is in the background.
  useEffect(() => {
    if (passengers) home.forgetEnded(passengers);
  }, [home, passengers, pushAlerts]);

  if (data.isLoading) {
    return (
      <>
        <Duties data={data} home={home} />
        <View style={styles.loading}>
          <KeltoBackground />
          <Spinner size="large" color={colors.tealDark} />
        </View>
      </>
    );
  }

  const openOperation = () => open(ways.operationParams(data));
  const appAlerts = homeAlerts(data, hearsAlerts, ways.atWorkAlert);
  return (
    <>
      <Duties data={data} home={home} />
      <View style={styles.screen}>
        <KeltoBackground />
        <SafeAreaView edges={['top', 'left', 'right']} style={styles.screen}>
          <SectionBody
            data={data}
            home={home}
            unreadAlerts={alertsSeen ? 0 : appAlerts.length + pushAlerts.length}
            onOperate={openOperation}
          />
        </SafeAreaView>
        <BottomBar
          section={section}
          online={isUnderWay}
          onChoose={home.show}
          onOperate={
            isUnderWay || ways.startsAtOperation ? openOperation : () => home.show('zonas')
          }
        />
        <AlertsModal
          open={openSheet === 'alerts'}
          appAlerts={appAlerts}
          pushAlerts={pushAlerts}
          operationalNotice={operationalNotice(data)}
          onClearPush={() => home.set({ pushAlerts: [] })}
          onClose={home.closeSheet}
        />
        <PayoutModal
          open={openSheet === 'payout'}
          finance={finance}
          onClose={home.closeSheet}
          onDone={() => {
            home.closeSheet();
            return loadFinance();
          }}
        />
        <SecurityModal
          open={openSheet === 'security'}
          biometrics={biometrics}
          onEnable={enableBiometricLogin}
          onDisable={disableBiometricLogin}
          onClose={home.closeSheet}
        />
      </View>
    </>
  );
}

const sheet = createThemedStyleSheet(() => ({
  screen: { flex: 1 },
  loading: { flex: 1, alignItems: 'center', justifyContent: 'center' },
}));
