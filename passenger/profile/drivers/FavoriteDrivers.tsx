import { Text, View } from 'react-native';

import { read } from '@/core/api/read';
import { passengerKeys } from '@/core/data/keys';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { identifiedRows } from '@/core/tools/rows';
import { Card } from '@/core/ui/Card';
import { FirstMoment } from '@/core/ui/FirstMoment';
import { Icon } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';
import type { FavoriteDriver } from '@/domain/passengers';
import { EmptyPanel } from '@/passenger/kit/pageKit';

import { AnswerPage } from '../kit/AnswerPage';
import { HeartButton } from './HeartButton';
import { useFavoriteDriver } from './useFavoriteDriver';

export const useFavoriteDrivers = () =>
  useScreenQuery({
    queryKey: passengerKeys.favoriteDrivers,
    queryFn: () => read<FavoriteDriver[] | null>('/client/favorite-drivers'),
    retry: false,
  });

export function FavoriteDriversScreen() {
  const { styles } = useThemed(sheet);
  const { busy, change } = useFavoriteDriver();
  return (
    <AnswerPage
      query={useFavoriteDrivers()}
      title="Conductores favoritos"
      subtitle="Los conductores que decidiste guardar"
      waiting="Cargando tus conductores…"
      canRefresh
      hidesOld
    >
      {(answer) => {
        const drivers = identifiedRows<FavoriteDriver>(answer);
        if (drivers.length === 0) {
          return (
            <EmptyPanel
              icon="heart-outline"
              title="Sin conductores favoritos"
              text="Cuando Kelto te asigne un conductor podrás guardarlo desde tu viaje."
            />
          );
        }
        return (
          <Card style={styles.card}>
            {drivers.map((driver, index) => (
              <View key={driver.id} style={[styles.row, index > 0 && styles.ruled]}>
                <Driver {...driver} />
                <HeartButton
                  isFavorite
                  name={driver.name}
                  disabled={busy}
                  onPress={() => void change(driver.id, true)}
                />
              </View>
            ))}
            {/* After a removal, the next driver moves under the finger. Ignore a second tap
                there. */}
            <FirstMoment of={drivers.length} />
          </Card>
        );
      }}
    </AnswerPage>
  );
}

function Driver({ name, approved, unit, city }: FavoriteDriver) {
  const { styles, colors } = useThemed(sheet);
  const vehicle = unit?.plate || unit?.code || 'Conductor Kelto';
  return (
    <>
      <View style={styles.tile}>
        <Text style={styles.letter}>{(Array.from(name ?? '')[0] ?? 'K').toUpperCase()}</Text>
      </View>
      <View style={styles.words}>
        <View style={styles.line}>
          <Text numberOfLines={1} style={styles.name}>
            {name}
          </Text>
          {approved && <Icon name="shield-checkmark" size={15} color={colors.green} />}
        </View>
        <Text numberOfLines={1} style={styles.note}>
          {city ? `${vehicle} · ${city}` : vehicle}
        </Text>
      </View>
    </>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: { paddingVertical: 0, paddingHorizontal: 14 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 13 },
  ruled: { borderTopWidth: 1, borderTopColor: c.line },
  tile: {
    width: 44,
    height: 44,
    borderRadius: 15,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.sky,
  },
  letter: { ...texts.section, color: c.tealDark },
  words: { flex: 1, minWidth: 0, gap: 2 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  name: { ...texts.strong, flexShrink: 1, color: c.text },
  note: { ...texts.note, color: c.muted },
}));
