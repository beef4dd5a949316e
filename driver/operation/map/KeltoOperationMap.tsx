import { useEffect, useMemo, useRef, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { MAP_SOURCE } from '@/core/settings';
import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { useKeltoDriverTheme } from '@/core/theme/KeltoDriverThemeProvider';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';
import { GuidedMap } from '@/device/navigation-map';
import type { GuidanceController, MapController } from '@/device/navigation-map/types';
import { type Coordinates, placeOf, pointOf } from '@/domain/coordinates';
import type { JourneyCandidate, NavigationPlan } from '@/domain/journeys';
import type { OperationStop } from '@/driver/journey/readJourney';

import { CameraButtons } from './CameraButtons';
import { followVehicle } from './followVehicle';
import { GuidanceBanner } from './GuidanceBanner';
import { firstOpenStop, mapPins, nearestCandidates, requestOfPin, type StopNotice } from './pins';
import { createQueue } from './queue';
import { useCamera } from './useCamera';
import { useDrawing } from './useDrawing';
import { useGuidance } from './useGuidance';
import { useVehicle } from './useVehicle';
import { DRIVER_MAP_STYLE } from './visualFrame';

export interface KeltoOperationMapProps {
  location:
    | (Coordinates & { speed?: number; heading?: number; accuracy?: number; capturedAt: string })
    | null;
  /** The official line of the direction. */
  corridorPoints: readonly Coordinates[];
  /** Six hex digits, such as "#246BFD". */
  routeColor: string;
  navigationPlan: NavigationPlan | null;
  /** In driving order. */
  stops: readonly OperationStop[];
  candidates: readonly JourneyCandidate[];
  manualFull: boolean;
  stopNotices: readonly StopNotice[];
  /** How much of the map's top the screen's figures cover. */
  topOverlayHeight?: number;
  /** How much of the map's bottom the dock covers. The map's buttons are above it. */
  bottomOverlayHeight?: number;
  onCandidatePress: (requestId: string) => void;
  onNavigationArrival: (stopId: string) => void;
  onNavigationError: (text: string) => void;
  onNavigationReady: () => void;
  onWayRefused: (text: string) => void;
}

const UNKNOWN_HEIGHT = 600;
const BUTTONS = 78;
/** The height that always stays free, enough to see the driver's vehicle. */
const LEAST_FREE = 80;

/**
 * How much of the map is covered at the top and at the bottom. Part of the map always stays free,
 * and the bottom comes first if there isn't enough room for both.
 */
function edgesOf(height: number, top: number, dock: number) {
  const bottom = Math.round(Math.max(0, Math.min(dock + BUTTONS, height - LEAST_FREE)));
  return { top: Math.round(Math.max(0, Math.min(top, height - bottom - LEAST_FREE))), bottom };
}

/**
 * The map that guides the driver along the authorised line to the next stop. It also shows where
 * the offered passengers are waiting.
 */
export function KeltoOperationMap({
  location,
  stops,
  candidates,
  manualFull,
  stopNotices,
  topOverlayHeight = 90,
  bottomOverlayHeight = 90,
  ...props
}: KeltoOperationMapProps) {
  const { styles } = useThemed(sheet);
  const { isDark } = useKeltoDriverTheme();
  const [isMapReady, setMapReady] = useState(false);
  const [controller, setMap] = useState<MapController | null>(null);
  const [guidanceView, setGuidanceView] = useState<GuidanceController | null>(null);
  const [height, setHeight] = useState(UNKNOWN_HEIGHT);
  const map = isMapReady ? controller : null;

  const nextStop = firstOpenStop(stops);
  const { navigationPlan } = props;
  const plan = nextStop || navigationPlan?.kind === 'REJOIN' ? navigationPlan : null;
  const leg = plan && 'id' in plan ? plan : null;
  const hasBanner = plan !== null || nextStop !== null;

  const guidance = useGuidance(
    {
      plan: leg,
      live: location && pointOf(location),
      onNavigationError: props.onNavigationError,
      onNavigationReady: props.onNavigationReady,
      onWayRefused: props.onWayRefused,
      onNavigationArrival: props.onNavigationArrival,
    },
    guidanceView,
  );
  const { ready, positionSeen, refused, routeEpoch } = guidance;
  const vehicle = useVehicle(location, guidance.position);

  const pickups = useMemo(
    () => nearestCandidates(candidates, manualFull).map(({ pickup }) => placeOf(pickup)),
    [candidates, manualFull],
  );
  const nextPlace = useMemo(() => nextStop && placeOf(nextStop), [nextStop]);
  const camera = useCamera(location, pickups, nextPlace);
  const { exploring, explore, follow, zoom, recenters } = camera;

  const pins = useMemo(
    () => mapPins({ candidates, stops, stopNotices, manualFull }),
    [candidates, stops, stopNotices, manualFull],
  );
  const isVehicleShown = useDrawing({
    map,
    ready,
    positionSeen,
    routeEpoch,
    vehicle,
    pins,
    corridor: props.corridorPoints,
    color: props.routeColor,
  });

  const [enqueueCamera] = useState(createQueue);
  const isGuided = leg !== null && !refused;
  // Each new route brings back the navigator's own view, which is tilted and close.
  useEffect(() => {
    if (!map || !guidanceView || !ready || !positionSeen || !isGuided || exploring) {
      return undefined;
    }
    let isWanted = true;
    enqueueCamera(async () => isWanted && guidanceView.follow(zoom)).catch((error: unknown) =>
      console.warn('[KELTO cámara guiada]', error),
    );
    return () => {
      isWanted = false;
    };
  }, [
    map,
    guidanceView,
    ready,
    positionSeen,
    isGuided,
    exploring,
    zoom,
    recenters,
    routeEpoch,
    enqueueCamera,
  ]);

  const { top, bottom } = edgesOf(height, topOverlayHeight, bottomOverlayHeight);
  // The camera aims at the middle of the part that nothing covers.
  const view = useRef({ zoom, height, offMiddle: 0 });
  view.current = { zoom, height: height - top - bottom, offMiddle: top - bottom };
  useEffect(() => {
    if (!map || !ready || isGuided || exploring) return undefined;
    return followVehicle({
      map,
      enqueue: enqueueCamera,
      vehicle,
      view: () => view.current,
      onTakenOver: explore,
    });
  }, [map, ready, isGuided, exploring, recenters, vehicle, enqueueCamera, explore]);

  /**
   * Stops the navigator from moving the camera. It follows the vehicle until somebody moves its
   * camera, so this moves it once to where it already is.
   */
  function takeCamera() {
    explore();
    if (!map || !isGuided) return;
    enqueueCamera(async () => map.moveCamera(await map.camera())).catch((error: unknown) =>
      console.warn('[KELTO cámara guiada]', error),
    );
  }

  function pressPin(id: string) {
    const requestId = requestOfPin(id);
    const isOffered = candidates.some((candidate) => candidate.requestId === requestId);
    if (requestId && !manualFull && isOffered) props.onCandidatePress(requestId);
  }

  return (
    <View
      style={styles.map}
      onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height || UNKNOWN_HEIGHT)}
    >
      <View style={StyleSheet.absoluteFill} {...camera.hands}>
        <GuidedMap
          source={MAP_SOURCE}
          style={StyleSheet.absoluteFill}
          mapStyle={DRIVER_MAP_STYLE}
          isDark={isDark}
          insets={{ top, right: 16, bottom, left: 16 }}
          showsPosition={guidance.mayLocate && !isVehicleShown}
          showsRecenter={isGuided && !exploring}
          onRecenter={follow}
          onReady={() => setMapReady(true)}
          onMarkerPress={pressPin}
          onController={setMap}
          onGuidance={setGuidanceView}
          onFailure={props.onNavigationError}
        />
      </View>
      {!isMapReady && <BootCover isDark={isDark} />}
      {hasBanner && (
        <GuidanceBanner
          plan={plan}
          banner={guidance.banner}
          onRetry={refused && leg ? guidance.retry : null}
        />
      )}
      <CameraButtons camera={camera} bottom={bottomOverlayHeight + 18} onExplore={takeCamera} />
    </View>
  );
}

function BootCover({ isDark }: { isDark: boolean }) {
  const { styles } = useThemed(sheet);
  return (
    <View pointerEvents="none" style={styles.cover}>
      <Spinner size="small" color={isDark ? '#B6F000' : '#071E46'} />
      <Text style={styles.coverText}>Preparando navegación…</Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  map: { flex: 1, overflow: 'hidden' },
  cover: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 10,
    backgroundColor: c.previewBackdrop,
  },
  coverText: { ...texts.label, color: c.text },
}));
