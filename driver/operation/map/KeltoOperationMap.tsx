import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { Icon } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';
import type { JourneyCandidate, NavigationPlan } from '@/domain/journeys';

import type { OperationStop } from '../readJourney';

interface Coordinate {
  latitude: number;
  longitude: number;
}

export interface KeltoOperationMapProps {
  location:
    | (Coordinate & { speed?: number; heading?: number; accuracy?: number; capturedAt: string })
    | null;
  /** The official line of the direction. */
  corridorPoints: readonly Coordinate[];
  /** "#246BFD". */
  routeColor: string;
  navigationPlan: NavigationPlan | null;
  /** The open ones, in driving order. */
  stops: readonly OperationStop[];
  candidates: readonly JourneyCandidate[];
  manualFull: boolean;
  stopNotices: readonly { id: string; lat: number; lng: number; label: string }[];
  /** What the dock covers of the map. */
  bottomOverlayHeight?: number;
  onCandidatePress: (requestId: string) => void;
  onNavigationArrival: (stopId: string) => void;
  onNavigationError: (text: string) => void;
}

/** Where the unit goes next, in words: guided navigation takes this place. */
export function KeltoOperationMap({ stops: [next] }: KeltoOperationMapProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View style={styles.map}>
      {next && (
        <View accessible style={styles.banner}>
          <Icon name="arrow-up" size={30} color={colors.white} />
          <View style={styles.words}>
            <Text style={styles.caption}>
              {next.type === 'PICKUP' ? 'Punto de recogida' : 'Punto de bajada'}
            </Text>
            <Text numberOfLines={2} maxFontSizeMultiplier={1.1} style={styles.place}>
              {next.label}
            </Text>
          </View>
        </View>
      )}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  map: { flex: 1, padding: 10 },
  banner: {
    minHeight: 72,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 14,
    borderRadius: 18,
    backgroundColor: c.brandNavy,
  },
  words: { flex: 1, minWidth: 0 },
  caption: { ...texts.note, color: '#C8D6E8', __keltoFixedColors: true },
  place: { fontFamily: fonts.black, fontSize: 16, lineHeight: 20, color: c.white },
}));
