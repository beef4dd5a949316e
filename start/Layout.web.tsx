// These imports add the browser's back button and keyboard support to every screen.
import '@/device/back-button';
import '@/device/keyboard';
import { usePathname } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { initialWindowMetrics, SafeAreaProvider } from 'react-native-safe-area-context';

import { AuthProvider } from '@/core/session/AuthProvider';
import { KeltoDriverThemeProvider } from '@/core/theme/KeltoDriverThemeProvider';
import { ConsentQuestions } from '@/core/ui/ConsentQuestions';
import { KeltoBackground } from '@/core/ui/KeltoBackground';
import { KeltoModalProvider } from '@/core/ui/KeltoModalProvider';
import { SheetWidth } from '@/core/ui/sheetWidth';
import { Spinner } from '@/core/ui/Spinner';
import { webPush } from '@/device/web-push';
import { KeltoPushNavigationBridge } from '@/web/shell/KeltoPushNavigationBridge';
import { PwaStatus } from '@/web/shell/PwaStatus';
import { WebRealtime } from '@/web/shell/WebRealtime';

import { useAppFonts } from './fonts';
import { RootStack } from './RootStack';
import { useSessionEndedNotice } from './sessionEnded';
import { useSignedOutGuard, WEB_DRIVER_SCREENS } from './signedOutGuard';

// Push messages need the worker; everything else works without it.
webPush.installWorker().catch(() => undefined);

/**
 * Used twice: as the frame's usual width and as the value given to `SheetWidth`. On `/operation`
 * the frame may grow to 1000, while the sheet value stays at 480.
 */
const COLUMN = 480;

/** The browser build's frame: a phone-wide column in the page, without what only a phone has. */
export default function WebLayout() {
  // `WebContent` has to be inside these providers, since the hooks and screens below it depend on
  // the session and the theme.
  return (
    <KeltoDriverThemeProvider>
      <SafeAreaProvider initialMetrics={initialWindowMetrics}>
        <AuthProvider>
          <WebRealtime>
            <WebContent />
          </WebRealtime>
        </AuthProvider>
      </SafeAreaProvider>
    </KeltoDriverThemeProvider>
  );
}

/**
 * Shows a spinner in place of the stack until the fonts have loaded or failed, so no screen mounts
 * before that. The wider frame is chosen by an exact match: `/operation` gets up to 1000, and a
 * path below it, such as `/operation/x`, gets 480. The width is a maximum, so a narrower window is
 * simply filled.
 */
function WebContent() {
  const path = usePathname();
  const fontsReady = useAppFonts();
  useSessionEndedNotice(fontsReady);
  return (
    <View style={styles.page}>
      <View role="main" style={[styles.frame, { maxWidth: path === '/operation' ? 1000 : COLUMN }]}>
        <KeltoBackground />
        <SheetWidth value={COLUMN}>
          <KeltoModalProvider>
            <PwaStatus />
            {fontsReady ? (
              <WebStack />
            ) : (
              <Spinner size="large" color="#B6F000" style={styles.fill} />
            )}
          </KeltoModalProvider>
        </SheetWidth>
      </View>
    </View>
  );
}

/**
 * A component of its own because hooks can't be called conditionally: this way the guard starts
 * together with the stack it acts on, not while the spinner is showing. The push bridge and the
 * consent questions wait for the fonts in the same way.
 */
function WebStack() {
  useSignedOutGuard(WEB_DRIVER_SCREENS);
  return (
    <>
      <RootStack />
      <KeltoPushNavigationBridge />
      <ConsentQuestions />
    </>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, alignItems: 'center', backgroundColor: '#071E46' },
  frame: { flex: 1, width: '100%', overflow: 'hidden' },
  fill: { flex: 1 },
});
