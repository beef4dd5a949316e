import { useRef, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { SafeDialogModal } from '@/core/ui/SafeDialogModal';
import type { VehiclePoint } from '@/passenger/maps/useMapCamera';

import { paddingForCard } from '../bubble/cardPlacement';
import { HomeVehicleBubble } from '../bubble/HomeVehicleBubble';
import { GuardedHomeMap } from '../map/GuardedHomeMap';
import { QuickRequestView } from '../quickRequest/QuickRequestView';
import type { HomeOnScreen } from '../useHomeScreen';
import { BottomPanel } from './BottomPanel';
import { TopOverlay } from './TopOverlay';

/** The map on the whole screen. */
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
  const pointRef = useRef<VehiclePoint | null>(null);
  const [frame, setFrame] = useState({ width: 0, height: 0 });
  const [top, setTop] = useState(0);
  const [bottom, setBottom] = useState(0);
  const [card, setCard] = useState(0);
  const { fontScale } = useWindowDimensions();
  const { followedUnit } = home;
  const kept = followedUnit ? CARD_HEIGHT * fontScale : 0;
  const insets = { top: top + 16, bottom: bottom + 14 };
  // The alert's settings only cover the map for a moment, so it stays as it is under them.
  const covered = useRef(insets);
  if (!home.alert.isOpen) covered.current = insets;
  const padding = followedUnit
    ? paddingForCard(frame, card, insets.top, insets.bottom)
    : { ...leavingRoom(frame.height, covered.current), right: 20, left: 28 };
  return (
    <View style={styles.frame} onLayout={({ nativeEvent }) => setFrame(nativeEvent.layout)}>
      <View
        pointerEvents="box-none"
        onLayout={({ nativeEvent }) => setTop(nativeEvent.layout.height)}
        style={[
          styles.top,
          frame.height > 0 && { maxHeight: Math.max(56, frame.height - bottom - 24 - kept) },
        ]}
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
            topInset={insets.top}
            bottomInset={insets.bottom}
            onHeight={setCard}
          />
        </View>
      )}
      {/* The map is below the rest but comes last, so that screen readers begin with what can
          be done here. */}
      <GuardedHomeMap home={home} padding={padding} pointRef={pointRef} />
    </View>
  );
}

const LEAST_ROOM = 160;
/**
 * The height that is kept for a chosen vehicle's card. The tools above it scroll before the card
 * loses any of its figures.
 */
const CARD_HEIGHT = 180;

/**
 * If the window isn't tall enough, the panels may cover a part of the trayecto. Otherwise, the map
 * would show half the country.
 */
function leavingRoom(height: number, { top, bottom }: { top: number; bottom: number }) {
  const share = Math.min(1, Math.max(0, height - LEAST_ROOM) / (top + bottom));
  return { top: Math.round(top * share), bottom: Math.round(bottom * share) };
}

/** The largest width of the panels. In a wide window, the map keeps the rest. */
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
