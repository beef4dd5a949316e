import { render } from '@testing-library/react-native';
import { ExpoRoot, Slot, usePathname } from 'expo-router';
import { act, getMockContext, screen, waitFor } from 'expo-router/testing-library';
import type { ComponentType, ReactNode } from 'react';
import { SafeAreaProvider } from 'react-native-safe-area-context';

import { AuthProvider, useAuth } from '@/core/session/AuthProvider';
import { KeltoDriverThemeProvider } from '@/core/theme/KeltoDriverThemeProvider';

import { DEMO_PASSWORD } from './localService';

const METRICS = {
  frame: { x: 0, y: 0, width: 390, height: 844 },
  insets: { top: 24, bottom: 0, left: 0, right: 0 },
};

interface Options {
  /** Empty screens that it may lead to: "home", "passenger/login". */
  neighbours: string[];
  /** What stands between the providers and the screen. */
  Frame?: ComponentType<{ children: ReactNode }>;
}

/**
 * The real screen at its address, under the app's theme and session. The router's own `renderRouter`
 * stops the clock, while the service behind these screens answers in real time.
 */
export async function openScreen(
  name: string,
  Screen: ComponentType,
  { neighbours, Frame = ({ children }) => children }: Options,
) {
  let session: ReturnType<typeof useAuth>;
  let path: string;
  function Session() {
    session = useAuth();
    path = usePathname();
    return (
      <Frame>
        <Slot />
      </Frame>
    );
  }
  const Layout = () => (
    <KeltoDriverThemeProvider>
      <SafeAreaProvider initialMetrics={METRICS}>
        <AuthProvider>
          <Session />
        </AuthProvider>
      </SafeAreaProvider>
    </KeltoDriverThemeProvider>
  );
  const blank = () => null;
  const routes = {
    _layout: Layout,
    [name]: Screen,
    ...Object.fromEntries(neighbours.map((each) => [each, blank])),
  };
  process.env.EXPO_ROUTER_IMPORT_MODE = 'sync';
  render(
    <ExpoRoot context={getMockContext(routes)} location={`/${name.replace(/\/?index$/, '')}`} />,
  );
  await waitFor(() => expect(session.loading).toBe(false));

  return {
    path: () => path,
    leadsTo: (expected: string) => waitFor(() => expect(path).toBe(expected)),
    signIn: (email: string) => act(() => session.signIn(email, DEMO_PASSWORD, 'DRIVER')),
    layOut,
  };
}

/** Tells every view its size, as a phone does after drawing. */
export function layOut() {
  const layout = { x: 0, y: 0, width: 390, height: 844 };
  const views = screen.UNSAFE_root.findAll(
    ({ type, props }) => typeof type === 'string' && props.onLayout,
  );
  act(() => views.forEach(({ props }) => props.onLayout({ nativeEvent: { layout } })));
}
