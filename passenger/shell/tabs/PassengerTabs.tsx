import { Redirect, useIsFocused, usePathname } from 'expo-router';
import { Tabs } from 'expo-router/js-tabs';
import type { ReactNode } from 'react';
import { type ColorValue, Easing, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { enableScreens } from 'react-native-screens';

import { isPassengerCapable } from '@/core/session/accountRules';
import { useAuth } from '@/core/session/AuthProvider';
import { fonts } from '@/core/theme/passengerTheme';
import { FirstMoment } from '@/core/ui/FirstMoment';
import type { IconName } from '@/core/ui/Icon';
import { useReduceMotion } from '@/core/ui/useReduceMotion';
import { SessionLoadingScreen } from '@/passenger/kit/SessionLoadingScreen';
import { useTabsUncovered } from '@/passenger/kit/tabsRest';
import { FareConfirmation } from '@/passenger/wallet/fare/FareConfirmation';

import { NotificationCenterBridge } from '../notifications/NotificationCenterBridge';
import { withScreenBoundary } from '../ScreenBoundary';
import { KeltoSpotlightOverlay } from '../tour/KeltoSpotlightOverlay';
import { KeltoSpotlightProvider, useKeltoSpotlight } from '../tour/KeltoSpotlightProvider';
import { AnimatedTabIcon } from './AnimatedTabIcon';
import { LARGEST_TAB_LABEL, TravelTabButton } from './TravelTabButton';

// Browsers need this to hide the screens of other tabs: ours are transparent, and the Tab key would
// reach hidden controls.
enableScreens();

const ICON_TABS: { name: string; title: string; icon: IconName }[] = [
  { name: 'index', title: 'Inicio', icon: 'home' },
  { name: 'wallet', title: 'Saldo', icon: 'wallet-outline' },
  { name: 'activity', title: 'Actividad', icon: 'stats-chart' },
  { name: 'profile', title: 'Perfil', icon: 'person' },
];
const BAR_HEIGHT = 60;
// Screens with the tab bar but without a button in it.
const WITHOUT_BUTTON = ['qr', 'tracking', 'shared', 'place-picker'];

/** The frame of a signed-in passenger. */
export function PassengerTabs() {
  const { user, loading } = useAuth();
  if (loading) return <SessionLoadingScreen label="Restaurando tu sesión…" />;
  if (!user) return <Redirect href="/" />;
  if (!isPassengerCapable(user)) return <Redirect href="/mode" />;
  return (
    <KeltoSpotlightProvider userId={String(user.id)}>
      <TourHost>
        <FramedTabs />
        <RestingBar />
        <FareConfirmation />
        <NotificationCenterBridge />
        <KeltoSpotlightOverlay />
      </TourHost>
    </KeltoSpotlightProvider>
  );
}

/** The area that the guided tour dims and measures against. */
function TourHost({ children }: { children: ReactNode }) {
  const { hostRef, refresh } = useKeltoSpotlight();
  return (
    <View ref={hostRef} collapsable={false} onLayout={refresh} style={styles.host}>
      {children}
    </View>
  );
}

function FramedTabs() {
  const reduceMotion = useReduceMotion();
  const { bottom } = useSafeAreaInsets();
  const [home, wallet, ...rest] = ICON_TABS;

  const iconTab = (tab?: (typeof ICON_TABS)[number]) =>
    tab && (
      <Tabs.Screen
        key={tab.name}
        name={tab.name}
        options={{
          title: tab.title,
          tabBarIcon: ({ color, size }) => (
            <TourTabIcon routeName={tab.name} name={tab.icon} color={color} size={size} />
          ),
        }}
        listeners={
          tab.name === 'profile'
            ? ({ navigation }) => ({
                // Always opens the profile's first page, and closes its other pages. One that was
                // opened from elsewhere, such as the notifications, may be the only one.
                tabPress(event) {
                  event.preventDefault();
                  // With the same key each time, the page stays as it is if it is already open.
                  const routes = [{ name: 'index', key: 'first-page' }];
                  navigation.navigate(tab.name, { state: { routes } });
                },
              })
            : undefined
        }
      />
    );

  return (
    <Tabs
      // "Volver" leads back to the previous screen, even if that is in another tab.
      backBehavior="history"
      screenLayout={withScreenBoundary}
      screenOptions={{
        headerShown: false,
        sceneStyle: styles.scene,
        animation: reduceMotion ? 'none' : 'fade',
        transitionSpec: {
          animation: 'timing',
          config: { duration: reduceMotion ? 0 : 190, easing: Easing.inOut(Easing.cubic) },
        },
        tabBarActiveTintColor: '#B6F000',
        tabBarInactiveTintColor: '#FFFFFF',
        tabBarLabel: TabLabel,
        tabBarHideOnKeyboard: false,
        tabBarStyle: [styles.bar, { height: BAR_HEIGHT + bottom, paddingBottom: bottom || 3 }],
      }}
    >
      {iconTab(home)}
      {iconTab(wallet)}
      <Tabs.Screen
        name="routes"
        options={{
          title: 'Viajar',
          tabBarButton: ({ role, onPress, onLongPress, 'aria-selected': selected }) => (
            <TravelTabButton
              role={role}
              selected={selected === true}
              onPress={onPress as () => void}
              onLongPress={onLongPress as () => void}
            />
          ),
        }}
      />
      {rest.map(iconTab)}
      {WITHOUT_BUTTON.map((name) => (
        <Tabs.Screen key={name} name={name} options={{ href: null }} />
      ))}
    </Tabs>
  );
}

/**
 * Covers the tabs for a moment when they reappear: a second tap was meant for the screen above
 * them.
 */
function RestingBar() {
  const { bottom } = useSafeAreaInsets();
  const isFocused = useIsFocused();
  const uncovered = useTabsUncovered();
  return (
    <View pointerEvents="box-none" style={[styles.resting, { height: BAR_HEIGHT + bottom }]}>
      <FirstMoment of={`${isFocused} ${uncovered}`} />
    </View>
  );
}

function TabLabel({ color, children }: { color: ColorValue; children: string }) {
  return (
    <Text
      numberOfLines={1}
      maxFontSizeMultiplier={LARGEST_TAB_LABEL}
      style={[styles.label, { color }]}
    >
      {children}
    </Text>
  );
}

interface TabIconProps {
  routeName: string;
  name: IconName;
  color: ColorValue;
  size: number;
}

/** A tab's icon that the guided tour can find. */
function TourTabIcon({ routeName, ...icon }: TabIconProps) {
  const { walletRef, activityRef, profileRef, refresh } = useKeltoSpotlight();
  // The bar draws each icon twice, focused and not, and fades between them. Its `focused` therefore
  // never changes.
  const focused = isInTab(usePathname(), routeName);
  const targets = { wallet: walletRef, activity: activityRef, profile: profileRef };
  return (
    <View ref={targets[routeName as keyof typeof targets]} collapsable={false} onLayout={refresh}>
      <AnimatedTabIcon {...icon} focused={focused} />
    </View>
  );
}

const isInTab = (path: string, tab: string) =>
  tab === 'index' ? path === '/passenger' : `${path}/`.startsWith(`/passenger/${tab}/`);

const styles = StyleSheet.create({
  host: { flex: 1 },
  resting: { position: 'absolute', left: 0, right: 0, bottom: 0 },
  scene: { backgroundColor: 'transparent' },
  label: { fontFamily: fonts.bold, fontSize: 9, lineHeight: 11 },
  bar: {
    paddingTop: 4,
    borderTopWidth: 0,
    overflow: 'visible',
    zIndex: 20,
    elevation: 20,
    backgroundColor: '#071E46',
  },
});
