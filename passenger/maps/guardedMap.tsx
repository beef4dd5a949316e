import { Component, type ComponentType, lazy, type ReactNode, Suspense, useState } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';

/**
 * Wraps a map so that its heavy code is loaded lazily. If the map fails, the rest of its screen
 * keeps working.
 *
 *     const GuardedHomeMap = guardedMap(() => import('./HomeMap'));
 */
export function guardedMap<Props extends object>(
  fetchMap: () => Promise<{ default: ComponentType<Props> }>,
) {
  // A `lazy` component that failed to load never tries again, so a retry needs a new one.
  const loadMap = () => lazy(fetchMap);
  const firstMap = loadMap();

  return function GuardedMap(props: Props) {
    const { styles, colors } = useThemed(sheet);
    const [{ Map, attempt }, setMap] = useState({ Map: firstMap, attempt: 0 });
    // A map that starts under another screen has no size, and ignores what it is told to show.
    const [hasSize, setHasSize] = useState(false);
    // Start loading the map at once. A failure is reported when the map is rendered.
    useState(() => void fetchMap().catch(() => undefined));
    const failed = (
      <View {...ANNOUNCED_ERROR} style={styles.place}>
        <Icon name="map-outline" size={30} color={colors.muted} />
        <Text style={styles.text}>No pudimos mostrar el mapa</Text>
        <Button
          kind="quiet"
          icon="refresh"
          label="Reintentar mapa"
          onPress={() => setMap({ Map: loadMap(), attempt: attempt + 1 })}
        />
      </View>
    );
    const loading = (
      <View style={styles.place}>
        <Spinner color={colors.blueText} />
        <Text style={styles.text}>Cargando mapa…</Text>
      </View>
    );
    return (
      <View
        onLayout={({ nativeEvent: { layout } }) => {
          if (layout.width > 0 && layout.height > 0) setHasSize(true);
        }}
        style={styles.frame}
      >
        <PassengerMapGuard key={attempt} fallback={failed}>
          <Suspense fallback={loading}>{hasSize ? <Map {...props} /> : loading}</Suspense>
        </PassengerMapGuard>
      </View>
    );
  };
}

interface GuardProps {
  children: ReactNode;
  fallback: ReactNode;
}

class PassengerMapGuard extends Component<GuardProps, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError = () => ({ hasFailed: true });

  override componentDidCatch(error: Error) {
    console.error('[KELTO passenger map render]', error);
  }

  override render() {
    return this.state.hasFailed ? this.props.fallback : this.props.children;
  }
}

const sheet = createThemedStyleSheet((c) => ({
  frame: { flex: 1 },
  place: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 8 },
  text: { ...texts.body, color: c.muted },
}));
