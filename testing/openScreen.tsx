import { render } from '@testing-library/react-native';
import { ExpoRoot, Stack, usePathname } from 'expo-router';
import { act, getMockContext, screen, waitFor } from 'expo-router/testing-library';
import { type ComponentType, Fragment, type ReactNode } from 'react';
import { SafeAreaProvider } from 'react-native-safe-area-context';

import { driverQueries, passengerQueries } from '@/core/data/queryClient';
import { AuthProvider, useAuth } from '@/core/session/AuthProvider';
import { KeltoDriverThemeProvider } from '@/core/theme/KeltoDriverThemeProvider';
import { KeltoModalProvider } from '@/core/ui/KeltoModalProvider';
import { KeltoModalProvider as PassengerDialogs } from '@/passenger/kit/dialogs/KeltoModalProvider';
import { KeltoThemeProvider } from '@/passenger/kit/KeltoThemeProvider';
import { QueryProvider } from '@/passenger/shell/QueryProvider';

import { DEMO_PASSWORD } from './localService';
import { signInAs } from './signInAs';

const METRICS = {
  frame: { x: 0, y: 0, width: 390, height: 844 },
  insets: { top: 24, bottom: 0, left: 0, right: 0 },
};

interface Options {
  /** The demo account that the phone is signed in to, such as "pasajera@example.com". */
  as?: string;
  /** Empty screens that it may open, such as "home" or "passenger/login". */
  neighbours?: string[];
  /** Other real screens and layouts. */
  others?: Record<string, ComponentType>;
  /** The parameters of the screen's address. */
  params?: Record<string, string>;
  /** Anything else that surrounds the screen. */
  Frame?: ComponentType<{ children: ReactNode }>;
}

// Answers left in the caches would keep the test process running.
afterEach(() => {
  passengerQueries.clear();
  driverQueries.clear();
});

/**
 * Opens a real screen at its address, with everything that surrounds it in the app: theme, session,
 * dialogs and, for passengers, the shared answers. The router's own `renderRouter` stops the clock,
 * but the service behind these screens answers in real time.
 */
export async function openScreen(
  name: string,
  Screen: ComponentType,
  { as: email, neighbours = [], others = {}, params = {}, Frame = Fragment }: Options = {},
) {
  if (email) await signInAs(email);
  const Side = /^passenger\b/.test(name) ? PassengerSide : Fragment;
  const app = {} as { session: ReturnType<typeof useAuth>; path: string };
  function Screens() {
    app.session = useAuth();
    app.path = usePathname();
    return (
      <Side>
        <Frame>
          <Stack screenOptions={{ headerShown: false }} />
        </Frame>
      </Side>
    );
  }
  const Layout = () => (
    <KeltoDriverThemeProvider>
      <SafeAreaProvider initialMetrics={METRICS}>
        <AuthProvider>
          <KeltoModalProvider>
            <Screens />
          </KeltoModalProvider>
        </AuthProvider>
      </SafeAreaProvider>
    </KeltoDriverThemeProvider>
  );
  const blank = () => null;
  const routes = {
    _layout: Layout,
    [name]: Screen,
    ...Object.fromEntries(neighbours.map((each) => [each, blank])),
    ...others,
  };
  process.env.EXPO_ROUTER_IMPORT_MODE = 'sync';
  const location = `/${name.replace(/\/?index$/, '')}?${new URLSearchParams(params)}`;
  render(<ExpoRoot context={getMockContext(routes)} location={location} />);
  await waitFor(() => expect(app.session.loading).toBe(false));

  return {
    path: () => app.path,
    leadsTo: (expected: string) => waitFor(() => expect(app.path).toBe(expected)),
    signIn: (email: string) => act(() => app.session.signIn(email, DEMO_PASSWORD, 'DRIVER')),
    signOut: () => act(() => app.session.signOut({ forgetDevice: true })),
    layOut,
  };
}

const PassengerSide = ({ children }: { children: ReactNode }) => (
  <KeltoThemeProvider>
    <QueryProvider>
      <PassengerDialogs>{children}</PassengerDialogs>
    </QueryProvider>
  </KeltoThemeProvider>
);

/** Reports a size to every view, as a phone does after rendering. */
export function layOut() {
  const layout = { x: 0, y: 0, width: 390, height: 844 };
  const views = screen.UNSAFE_root.findAll(
    ({ type, props }) => typeof type === 'string' && props.onLayout,
  );
  // React Native's own components keep the event.
  const event = { nativeEvent: { layout }, persist: () => undefined };
  act(() => views.forEach(({ props }) => props.onLayout(event)));
}
