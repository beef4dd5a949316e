import { useRef, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { SafeDialogModal } from '@/core/ui/SafeDialogModal';
import type { VehiclePoint } from '@/passenger/maps/useMapCamera';

import { HomeVehicleBubble } from '../bubble/HomeVehicleBubble';
import { GuardedHomeMap } from '../map/PassengerMapGuard';
import { QuickRequestView } from '../quickRequest/QuickRequestView';
import type { HomeOnScreen } from '../useHomeScreen';
import { BottomPanel } from './BottomPanel';
import { TopOverlay } from './TopOverlay';

/** The whole screen for the map. */
export function ExpandedMap({ home }: { home: HomeOnScreen }) {
  const { styles } = useThemed(sheet);
  const { quick } = home.choices;
  return (
    <SafeDialogModal
      visible
      animationType="fade"
      contentOwnsInsets
      aria-label={quick ? 'Solicitar puestos' : 'Mapa en pantalla completa'}
      onRequestClose={quick ? home.leaveQuick : home.closeMap}
    >
      <SafeAreaView style={styles.frame}>
        {quick ? <QuickRequestView home={home} selection={quick} /> : <Stage home={home} />}
      </SafeAreaView>
    </SafeDialogModal>
  );
}

function Stage({ home }: { home: HomeOnScreen }) {
  const { styles } = useThemed(sheet);
  const window = useWindowDimensions();
  const pointRef = useRef<VehiclePoint | null>(null);
  const [frame, setFrame] = useState({ width: 0, height: 0 });
  const [top, setTop] = useState(0);
  const [bottom, setBottom] = useState(0);
  const { followedUnit } = home;
  const padding = {
    top: Math.round(Math.min(140, window.height * 0.22)),
    right: 20,
    bottom: Math.round(Math.min(170, window.height * 0.25)),
    left: 28,
  };
  return (
    <View style={styles.frame} onLayout={({ nativeEvent }) => setFrame(nativeEvent.layout)}>
      <View
        pointerEvents="box-none"
        onLayout={({ nativeEvent }) => setTop(nativeEvent.layout.height)}
        style={styles.top}
      >
        <TopOverlay home={home} />
      </View>
      <View
        onLayout={({ nativeEvent }) => setBottom(nativeEvent.layout.height)}
        style={styles.bottom}
      >
        <BottomPanel home={home} />
      </View>
      {followedUnit && (
        <View pointerEvents="box-none" style={styles.card}>
          <HomeVehicleBubble
            home={home}
            vehicle={followedUnit}
            pointRef={pointRef}
            frame={frame}
            topInset={top + 16}
            bottomInset={bottom + 14}
          />
        </View>
      )}
      {/* Below all others, and read last: who can't see it begins with what can be done here. */}
      <GuardedHomeMap home={home} padding={padding} pointRef={pointRef} />
    </View>
  );
}

/** On a wide window the map keeps the rest. */
const WIDEST_PANEL = 480;

const sheet = createThemedStyleSheet((c) => ({
  frame: { flex: 1, backgroundColor: c.background },
  top: {
    position: 'absolute',
    zIndex: 1,
    top: 8,
    left: 10,
    right: 10,
    maxWidth: WIDEST_PANEL,
  },
  bottom: {
    position: 'absolute',
    zIndex: 1,
    bottom: 8,
    left: 8,
    right: 8,
    maxWidth: WIDEST_PANEL + 4,
  },
  card: { ...StyleSheet.absoluteFill, zIndex: 2 },
}));
