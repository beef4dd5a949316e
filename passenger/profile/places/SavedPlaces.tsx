import { useRouter } from 'expo-router';
import type { ReactNode } from 'react';
import { Text, View } from 'react-native';

import { useAuth } from '@/core/session/AuthProvider';
import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { Button } from '@/core/ui/Button';
import { Card } from '@/core/ui/Card';
import { FirstMoment } from '@/core/ui/FirstMoment';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { ProfilePageHeader } from '@/core/ui/ProfilePageHeader';
import { texts } from '@/core/ui/texts';
import type { SavedPlace } from '@/domain/passengers';
import { ErrorState } from '@/passenger/kit/ErrorState';
import { KeltoInlineLoader } from '@/passenger/kit/loaders/KeltoInlineLoader';
import { OfflineBar } from '@/passenger/kit/OfflineBar';
import { EmptyPanel, SectionHeader } from '@/passenger/kit/pageKit';
import { Screen } from '@/passenger/kit/Screen';
import { useWordRoom } from '@/passenger/kit/useWordRoom';
import { tripTo } from '@/passenger/ride/plan/params';
import type { RecentPlace } from '@/passenger/trayectos/places/ridePlaces';
import { useSavedRidePlaces } from '@/passenger/trayectos/places/useSavedRidePlaces';

import { useActionWithAlert } from '../kit/useActionWithAlert';

const ICONS: Record<string, IconName> = { HOME: 'home', WORK: 'briefcase' };

export function SavedPlacesScreen() {
  const { styles, colors } = useThemed(sheet);
  const router = useRouter();
  const { user } = useAuth();
  const places = useSavedRidePlaces(user?.id);
  const { savedPlaces, recent, isKnown, removeSavedPlace } = places;
  const { busy, run } = useActionWithAlert();
  const room = useWordRoom(72);
  const travelTo = (place: SavedPlace | RecentPlace) =>
    router.push({ pathname: '/passenger/(tabs)/routes', params: tripTo(place) });

  return (
    <Screen>
      <OfflineBar />
      <ProfilePageHeader
        title="Lugares guardados"
        subtitle="Tus destinos frecuentes, disponibles en cualquier dispositivo"
      />
      <Card style={styles.summary}>
        <View style={styles.tile}>
          <Icon name="location" size={22} color={colors.tealDark} />
        </View>
        <View style={[styles.words, room]}>
          <Text style={styles.number}>{isKnown ? savedPlaces.length : '—'}</Text>
          <Text style={styles.note}>
            {savedPlaces.length === 1 ? 'lugar guardado' : 'lugares guardados'}
          </Text>
        </View>
        <Button
          icon="add"
          label="Agregar"
          onPress={() => router.push('/passenger/(tabs)/routes')}
        />
      </Card>
      <SectionHeader title="Tus lugares" subtitle="Toca uno para preparar un viaje" />
      {savedPlaces.length > 0 ? (
        <Card style={styles.card}>
          {savedPlaces.map((place, index) => (
            <SavedPlaceRow
              key={place.id}
              place={place}
              first={index === 0}
              busy={busy}
              onPress={() => travelTo(place)}
              onRemove={() => void run(() => removeSavedPlace(place.id))}
            />
          ))}
          {/* After a removal, the next place moves under the finger. Ignore a second tap there. */}
          <FirstMoment of={savedPlaces.length} />
        </Card>
      ) : !isKnown ? (
        <Unknown isAsking={!places.ready} onRetry={() => void places.reload()} />
      ) : (
        <EmptyPanel
          icon="bookmark-outline"
          title="Todavía no guardaste lugares"
          text="Elige un destino en Viajar y toca Guardar lugar."
        />
      )}
      {recent.length > 0 && (
        <>
          <SectionHeader title="Recientes" subtitle="Destinos usados hace poco" />
          <Card style={styles.card}>
            {recent.map((place, index) => (
              <Press
                key={place.address}
                onPress={() => travelTo(place)}
                style={[styles.row, styles.recent, index > 0 && styles.ruled]}
              >
                <Icon name="time-outline" size={20} color={colors.muted} />
                <Text numberOfLines={2} style={styles.text}>
                  {place.address}
                </Text>
                <Icon name="arrow-forward" size={18} color={colors.muted} />
              </Press>
            ))}
          </Card>
        </>
      )}
    </Screen>
  );
}

const Unknown = ({ isAsking, onRetry }: { isAsking: boolean; onRetry: () => void }) =>
  isAsking ? (
    <KeltoInlineLoader icon="bookmark-outline" label="Cargando tus lugares" />
  ) : (
    <ErrorState onRetry={onRetry} />
  );

interface RowProps {
  place: SavedPlace;
  first: boolean;
  busy: boolean;
  onPress: () => void;
  onRemove: () => void;
}

function SavedPlaceRow({ place, first, busy, onPress, onRemove }: RowProps): ReactNode {
  const { styles, colors } = useThemed(sheet);
  const { kind, label, address } = place;
  return (
    <View style={[styles.row, !first && styles.ruled]}>
      <Press onPress={onPress} style={styles.main}>
        <View style={styles.tile}>
          <Icon name={ICONS[kind] ?? 'location'} size={20} color={colors.tealDark} />
        </View>
        <View style={styles.words}>
          <Text numberOfLines={1} style={styles.label}>
            {label}
          </Text>
          <Text numberOfLines={2} style={styles.note}>
            {address}
          </Text>
        </View>
        <Icon name="navigate" size={18} color={colors.tealDark} />
      </Press>
      <Press
        accessibilityLabel={`Eliminar ${label}`}
        disabled={busy}
        onPress={onRemove}
        style={styles.remove}
      >
        <Icon name="trash-outline" size={20} color={colors.danger} />
      </Press>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  summary: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 12 },
  tile: {
    width: 42,
    height: 42,
    borderRadius: 14,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.sky,
  },
  words: { flex: 1, minWidth: 0, gap: 2 },
  number: { fontFamily: fonts.black, fontSize: 26, lineHeight: 31, color: c.text },
  note: { ...texts.note, lineHeight: 17, color: c.muted },
  card: { paddingVertical: 0, paddingLeft: 14, paddingRight: 6 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 6, paddingVertical: 12 },
  recent: { gap: 12, minHeight: 48, paddingRight: 10 },
  ruled: { borderTopWidth: 1, borderTopColor: c.line },
  main: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 12, minWidth: 0 },
  label: { ...texts.strong, color: c.text },
  text: { ...texts.body, flex: 1, color: c.text },
  remove: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
}));
