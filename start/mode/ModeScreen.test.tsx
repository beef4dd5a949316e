import { fireEvent, renderRouter, screen, waitFor } from 'expo-router/testing-library';
import { Slot } from 'expo-router';
import { SafeAreaProvider } from 'react-native-safe-area-context';

import type { Service } from '@/backend/service';
import { startUnit, stopUnit } from '@/backend/world/units';
import { AuthProvider, useAuth } from '@/core/session/AuthProvider';
import { getPreferredMode, setPreferredMode } from '@/core/session/preferredMode';
import { KeltoDriverThemeProvider } from '@/core/theme/KeltoDriverThemeProvider';
import { resetPhone } from '@/device/simulated/phone';
import { DEMO_PASSWORD, startLocalService } from '@/testing/localService';

import { ModeEntryContext } from './modeEntry';
import { ModeScreen } from './ModeScreen';

let service: Service;
let session: ReturnType<typeof useAuth>;
const reportReady = jest.fn();

beforeAll(async () => {
  service = await startLocalService();
});
afterAll(() => service.stop());
beforeEach(() => {
  resetPhone();
  service.reset();
  reportReady.mockClear();
});

const METRICS = {
  frame: { x: 0, y: 0, width: 390, height: 844 },
  insets: { top: 24, bottom: 0, left: 0, right: 0 },
};

function Frame() {
  session = useAuth();
  return (
    <ModeEntryContext.Provider value={ENTRY}>
      <Slot />
    </ModeEntryContext.Provider>
  );
}
const ENTRY = { fontsReady: true, reportReady };

const blank = () => null;

async function open(email?: string) {
  renderRouter(
    {
      _layout: () => (
        <KeltoDriverThemeProvider>
          <SafeAreaProvider initialMetrics={METRICS}>
            <AuthProvider>
              <Frame />
            </AuthProvider>
          </SafeAreaProvider>
        </KeltoDriverThemeProvider>
      ),
      mode: ModeScreen,
      login: blank,
      home: blank,
      application: blank,
      'passenger/login': blank,
      'passenger/index': blank,
    },
    { initialUrl: '/mode' },
  );
  // The router's test library holds the clock, but the service answers in real time.
  jest.useRealTimers();
  screen.debug();
}

test('x', async () => {
  await open();
});
