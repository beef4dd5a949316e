import { Text, View } from 'react-native';

import { read } from '@/core/api/read';
import { passengerKeys } from '@/core/data/keys';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { localDate } from '@/core/tools/localTime';
import { identifiedRows } from '@/core/tools/rows';
import { Card } from '@/core/ui/Card';
import { Icon } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';
import type { CompletedTrip } from '@/domain/passengers';
import { humanPlaceLabel } from '@/domain/placeLabels';
import { plural } from '@/domain/plural';
import { EmptyPanel } from '@/passenger/kit/pageKit';

import { HeartButton } from '../drivers/HeartButton';
import { useFavoriteDriver } from '../drivers/useFavoriteDriver';
import { AnswerPage } from '../kit/AnswerPage';

interface Answer {
  items?: CompletedTrip[];
}

export function TripsScreen() {
  const { styles } = useThemed(sheet);
  const { busy, change } = useFavoriteDriver();
  const query = useScreenQuery({
    queryKey: passengerKeys.completedTrips,
    queryFn: () => read<Answer | null>('/client/trips?status=COMPLETED&limit=60'),
    retry: false,
  });
  return (
    <AnswerPage
      query={query}
      title="Viajes realizados"
      subtitle="Tus recorridos completados con Kelto"
      waiting="Cargando tus viajes…"
      canRefresh
      hidesOld
    >
      {(answer) => {
        const trips = identifiedRows<CompletedTrip>(answer?.items);
        if (trips.length === 0) {
          return (
            <EmptyPanel
              icon="car-sport-outline"
              title="Aún no tienes viajes realizados"
              text="Aquí aparecerán tus viajes cuando completes el primero."
            />
          );
        }
        return (
          <Card style={styles.card}>
            {trips.map((trip, index) => (
              <View key={trip.id} style={index > 0 && styles.ruled}>
                <Trip trip={trip} busy={busy} onFavorite={change} />
              </View>
            ))}
          </Card>
        );
      }}
    </AnswerPage>
  );
}

interface TripProps {
  trip: CompletedTrip;
  busy: boolean;
  onFavorite: (driverId: string, isFavorite: boolean) => void;
}

function Trip({ trip, busy, onFavorite }: TripProps) {
  const { styles, colors } = useThemed(sheet);
  const { driver, unit, partySize } = trip as Partial<CompletedTrip>;
  const vehicle = unit?.plate || unit?.code;
  const date = localDate(trip.completedAt || trip.createdAt).replace('.', '');
  const fare = Number(trip.fareUsd ?? 0).toFixed(2);
  return (
    <View style={styles.trip}>
      <View style={styles.way}>
        <View style={styles.start} />
        <View style={styles.road} />
        <View style={styles.end} />
      </View>
      <View style={styles.words}>
        <Text numberOfLines={1} maxFontSizeMultiplier={1.3} style={styles.origin}>
          {humanPlaceLabel(trip.originLabel, 'Recogida')}
        </Text>
        <Text numberOfLines={1} maxFontSizeMultiplier={1.3} style={styles.destination}>
          {humanPlaceLabel(trip.destinationLabel, 'Destino')}
        </Text>
        <Text style={styles.note}>
          {date} · {partySize} puesto{plural(partySize ?? 0)} · ${fare}
        </Text>
        {driver && (
          <View style={styles.driver}>
            <Icon name="person-circle-outline" size={18} color={colors.tealDark} />
            {/* After a long name, the plate moves to the next line. Passengers need it to find what
                they have left in the vehicle. */}
            <Text style={styles.driverName}>
              {vehicle ? `${driver.name} · ${vehicle}` : driver.name}
            </Text>
            {/* A driver whose account was deleted has no id, and can't be a favourite. */}
            {!!driver.id && (
              <HeartButton
                isFavorite={driver.isFavorite}
                name={driver.name}
                disabled={busy}
                onPress={() => onFavorite(driver.id, driver.isFavorite)}
              />
            )}
          </View>
        )}
      </View>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: { paddingVertical: 0, paddingHorizontal: 14 },
  ruled: { borderTopWidth: 1, borderTopColor: c.line },
  trip: { flexDirection: 'row', gap: 12, paddingTop: 14, paddingBottom: 8 },
  way: { alignItems: 'center', paddingTop: 5 },
  start: { width: 9, height: 9, borderRadius: 5, borderWidth: 2, borderColor: c.tealDark },
  road: { width: 2, height: 14, backgroundColor: c.line },
  end: { width: 9, height: 9, borderRadius: 3, backgroundColor: c.tealDark },
  words: { flex: 1, minWidth: 0, gap: 3 },
  origin: { ...texts.body, lineHeight: 19, color: c.muted },
  destination: { ...texts.strong, lineHeight: 20, color: c.text },
  note: { ...texts.note, color: c.muted },
  driver: { flexDirection: 'row', alignItems: 'center', gap: 6, minHeight: 44 },
  driverName: { ...texts.note, flex: 1, color: c.text },
}));
