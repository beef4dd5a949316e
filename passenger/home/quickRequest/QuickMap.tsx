import type { RefObject } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, radius, shadow, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { placeOf } from '@/domain/coordinates';
import type { MapMiddle } from '@/passenger/maps/useMapCamera';

import { GuardedHomeMap } from '../map/GuardedHomeMap';
import { regionFor } from '../state/passengerPlace';
import type { Home } from '../useHome';
import { quickRequestRegion } from './quickPath';
import type { QuickState } from './quickState';

interface Props {
  home: Home;
  asked: QuickState;
  /** Whether the passenger chooses their destination by moving the map under a pin. */
  hasPin: boolean;
  middleRef: RefObject<MapMiddle | null>;
}

/** The vehicle in which a seat is being requested, and the line that it drives. */
export function QuickMap({ home, asked, hasPin, middleRef }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { unit, path } = asked;
  return (
    <View style={styles.map}>
      <GuardedHomeMap home={home} middleRef={middleRef} quick={asked} />
      {hasPin && (
        <>
          <View pointerEvents="none" style={styles.crosshair}>
            <Icon name="location" size={PIN} color={colors.blueText} />
            <View style={styles.dot} />
          </View>
          <Text pointerEvents="none" maxFontSizeMultiplier={1.3} style={styles.hint}>
            Mueve el mapa hasta tu destino
          </Text>
        </>
      )}
      <View style={styles.tools}>
        {unit && (
          <Press
            accessibilityLabel="Ver vehículo"
            onPress={() => home.camera.show(regionFor(placeOf(unit)))}
            style={styles.tool}
          >
            <Icon name="car" size={20} color={colors.blueText} />
          </Press>
        )}
        <Press
          accessibilityLabel="Centrar mi ubicación"
          onPress={() => home.camera.show(quickRequestRegion(home.position, path))}
          style={styles.tool}
        >
          <Icon name="locate" size={20} color={colors.blueText} />
        </Press>
      </View>
    </View>
  );
}

const PIN = 40;

const sheet = createThemedStyleSheet((c) => ({
  map: { flex: 1, minHeight: 100 },
  // The dot under the pin is exactly on the middle of the map.
  crosshair: {
    position: 'absolute',
    left: 0,
    right: 0,
    top: '50%',
    marginTop: -PIN - 2,
    alignItems: 'center',
  },
  dot: { width: 5, height: 5, borderRadius: 3, backgroundColor: c.blueText },
  hint: {
    ...texts.label,
    position: 'absolute',
    top: 10,
    alignSelf: 'center',
    paddingHorizontal: 12,
    paddingVertical: 7,
    borderRadius: radius.md,
    overflow: 'hidden',
    color: c.text,
    backgroundColor: c.surface,
  },
  tools: { position: 'absolute', right: 10, bottom: 10, gap: 8 },
  tool: {
    ...bordered(c),
    ...shadow,
    width: 46,
    height: 46,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 23,
  },
}));
