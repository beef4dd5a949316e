// This import adds keyboard support to every screen in browsers.
import '@/device/keyboard';
import { usePathname } from 'expo-router';
import { StatusBar } from 'expo-status-bar';
import { useEffect, useMemo, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { initialWindowMetrics, SafeAreaProvider } from 'react-native-safe-area-context';

import { KeltoNavigationProvider } from '@/core/guidance/KeltoNavigationProvider';
import { KeltoPushNavigationBridge } from '@/core/push/KeltoPushNavigationBridge';
import { clearShownNotices } from '@/core/push/shownNotices';
import { AuthProvider, useAuth } from '@/core/session/AuthProvider';
import { useColors } from '@/core/theme/driverTheme';
import {
  KeltoDriverThemeProvider,
  useKeltoDriverTheme,
} from '@/core/theme/KeltoDriverThemeProvider';
import { ConsentQuestions } from '@/core/ui/ConsentQuestions';
import { KeltoBackground } from '@/core/ui/KeltoBackground';
import { KeltoModalProvider } from '@/core/ui/KeltoModalProvider';
import { splash } from '@/device/splash';
import { DriverOverlays } from '@/driver/dispatch/overlays/DriverOverlays';
import { KeltoDriverRealtimeProvider } from '@/driver/dispatch/realtime/KeltoDriverRealtimeProvider';

import { AnimatedDriverSplash } from './AnimatedDriverSplash';
import { useExitQuestion } from './exitQuestion';
import { useAppFonts } from './fonts';
import { KeltoPlayUpdateGate } from './KeltoPlayUpdateGate';
import { canRevealInitialRoute, ModeEntryContext } from './mode/modeEntry';
import { RootStack } from './RootStack';
import { useSessionEndedNotice } from './sessionEnded';
import { DRIVER_SCREENS, useSignedOutGuard } from './signedOutGuard';

// Runs once, when the module is loaded, and so before `Layout` first renders and
// `AnimatedDriverSplash` can take over.
splash.hold();

/**
 * The order of the providers matters: `AppContent` reads both the theme and the session, so it has
 * to sit below their providers. The fonts are requested up here, outside the providers, and only
 * the result is handed down.
 */
export default function Layout() {
  const fontsReady = useAppFonts();
  useEffect(clearShownNotices, []);
  return (
    <KeltoDriverThemeProvider>
      <KeltoNavigationProvider>
        <SafeAreaProvider initialMetrics={initialWindowMetrics}>
          <AuthProvider>
            <KeltoDriverRealtimeProvider>
              <KeltoPushNavigationBridge />
              <AppContent fontsReady={fontsReady} />
            </KeltoDriverRealtimeProvider>
          </AuthProvider>
        </SafeAreaProvider>
      </KeltoNavigationProvider>
    </KeltoDriverThemeProvider>
  );
}

/**
 * Keeps the app covered until the session has loaded, the fonts are settled and the first route
 * may be shown. The stack renders beneath the splash all along, because a screen must be mounted
 * to report that it is ready. The overlays, the update check and the notice of an ended session
 * wait until the splash has gone.
 */
function AppContent({ fontsReady }: { fontsReady: boolean }) {
  const colors = useColors();
  const path = usePathname();
  const { loading } = useAuth();
  const { isDark } = useKeltoDriverTheme();
  // Goes from true to false once, in `onFinish`, and nothing here sets it back. Later loading
  // therefore can't cover the app again.
  const [splashVisible, setSplashVisible] = useState(true);
  const [modeReady, reportReady] = useState(false);
  // The memo keeps the same object while `fontsReady` is unchanged. A new object on each render
  // would make the context's readers render again at every change of path. `reportReady` is a
  // state setter, which React keeps stable, so it needn't be a dependency.
  const modeEntry = useMemo(() => ({ fontsReady, reportReady }), [fontsReady]);

  useSignedOutGuard(DRIVER_SCREENS);
  useExitQuestion(path);
  useSessionEndedNotice(!splashVisible);

  return (
    <View role="main" style={[styles.fill, { backgroundColor: colors.bg }]}>
      <KeltoBackground />
      {/* The bar itself is transparent: splash and background give it its colour. */}
      <StatusBar style={splashVisible || isDark ? 'light' : 'dark'} />
      <KeltoModalProvider>
        <ModeEntryContext.Provider value={modeEntry}>
          <RootStack />
        </ModeEntryContext.Provider>
        {!splashVisible && <DriverOverlays />}
        <ConsentQuestions />
      </KeltoModalProvider>
      {splashVisible && (
        <AnimatedDriverSplash
          appReady={!loading && fontsReady && canRevealInitialRoute(path, modeReady)}
          onFinish={() => setSplashVisible(false)}
        />
      )}
      <KeltoPlayUpdateGate enabled={!splashVisible} />
    </View>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
});
