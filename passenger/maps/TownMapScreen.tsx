import { lazy, Suspense } from 'react';
import { Text, View } from 'react-native';

import { api } from '@/core/api/client';
import { passengerKeys } from '@/core/data/keys';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { texts } from '@/core/ui/texts';
import type { TrackedUnit } from '@/domain/corridors';
import { LoadingState } from '@/passenger/shell/kit/LoadingState';
import { Screen } from '@/passenger/shell/kit/Screen';

import { useVisibleUnits } from './useSignals';

const TownMap = lazy(() => import('./TownMap'));

const REFRESH_MS = 5000;
const NONE: TrackedUnit[] = [];

/** Shows the town and who drives in it, until the tracking screen with its filters and lists is there. */
export default function TownMapScreen() {
  const { styles } = useThemed(sheet);
  const { data, isError } = useScreenQuery({
    queryKey: passengerKeys.tracking,
    queryFn: () => api<{ units: TrackedUnit[] }>('/client/tracking'),
    refetchInterval: REFRESH_MS,
  });
  const units = useVisibleUnits(data?.units ?? NONE);

  function summary(): string {
    if (isError) return 'No pudimos actualizar las unidades.';
    if (!data) return 'Buscando unidades…';
    if (units.length === 0) return 'Ahora no hay unidades en el mapa.';
    return units.length === 1 ? '1 unidad en el mapa' : `${units.length} unidades en el mapa`;
  }

  return (
    <Screen scroll={false} fill edgeToEdge flushBottom>
      <View style={styles.head}>
        <Text accessibilityRole="header" style={styles.title}>
          Unidades en vivo
        </Text>
        <Text accessibilityLiveRegion="polite" style={styles.text}>
          {summary()}
        </Text>
      </View>
      <Suspense fallback={<LoadingState />}>
        <TownMap units={units} />
      </Suspense>
    </Screen>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  head: { gap: 2, paddingHorizontal: 16, paddingBottom: 12 },
  title: { ...texts.title, color: c.text },
  text: { ...texts.body, color: c.muted },
}));
