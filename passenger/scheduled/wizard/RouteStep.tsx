import { useRouter } from 'expo-router';
import { useState } from 'react';
import { Text, View } from 'react-native';

import { useAuth } from '@/core/session/AuthProvider';
import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { humanPlaceLabel } from '@/domain/placeLabels';
import { TextLink } from '@/passenger/kit/TextLink';
import { RideHeader } from '@/passenger/ride/kit/RideHeader';
import { useSavedRidePlaces } from '@/passenger/trayectos/places/useSavedRidePlaces';

import type { Wizard } from '../useWizard';
import { type End, type Place, savedPoint, validPoint } from '../wishes';
import { FoldOut } from './FoldOut';

const ENDS: { end: End; eyebrow: string; missing: string }[] = [
  { end: 'origin', eyebrow: 'RECOGIDA', missing: 'Elegir recogida en mapa' },
  { end: 'destination', eyebrow: 'DESTINO', missing: 'Elegir destino en mapa' },
];

/** The name of a chosen place may still be on its way. */
const shownName = ({ lat, lng, label }: Place, missing: string) =>
  humanPlaceLabel(label, validPoint(lat, lng) ? 'Punto seleccionado' : missing);

export function RouteStep({ wizard }: { wizard: Wizard }) {
  const { styles, colors } = useThemed(sheet);
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <RideHeader title="¿Cuál será tu recorrido?" />
      <View style={styles.card}>
        {ENDS.map(({ end, eyebrow, missing }) => {
          const label = shownName(wizard.wishes[end], missing);
          return (
            <Press
              key={end}
              accessibilityLabel={`${eyebrow}: ${label}`}
              disabled={wizard.busy}
              onPress={() => wizard.pickPoint(end)}
              style={styles.end}
            >
              <View style={[styles.dot, end === 'origin' && styles.start]} />
              <View style={styles.fill}>
                <Text style={styles.eyebrow}>{eyebrow}</Text>
                <Text numberOfLines={2} style={styles.place}>
                  {label}
                </Text>
              </View>
              <Icon name="map-outline" size={19} color={colors.blueText} />
            </Press>
          );
        })}
      </View>
      <FoldOut title="Mis lugares guardados" isOpen={isOpen} onToggle={() => setIsOpen(!isOpen)}>
        <SavedPlaces wizard={wizard} />
      </FoldOut>
      <Text style={styles.note}>Sin cobro al reservar. Horario sujeto a disponibilidad.</Text>
    </>
  );
}

function SavedPlaces({ wizard }: { wizard: Wizard }) {
  const { styles } = useThemed(sheet);
  const router = useRouter();
  const { user } = useAuth();
  const { savedPlaces } = useSavedRidePlaces(user?.id);
  const { wishes, busy, choosePlace } = wizard;
  return (
    <>
      <Text style={styles.note}>
        Elige una recogida y un destino para organizar tu rutina. Para lugares sin coordenadas,
        elige el punto en el mapa.
      </Text>
      {savedPlaces.filter(savedPoint).map((place) => (
        <View key={place.id} style={styles.saved}>
          <Text numberOfLines={2} style={styles.place}>
            {place.label} · {place.address}
          </Text>
          <View style={styles.buttons}>
            <Button
              kind="quiet"
              label="Como salida"
              accessibilityLabel={`${place.label} como salida`}
              disabled={busy}
              onPress={() => choosePlace(place, 'origin')}
              style={styles.button}
            />
            <Button
              kind="quiet"
              label="Como destino"
              accessibilityLabel={`${place.label} como destino`}
              disabled={busy}
              onPress={() => choosePlace(place, 'destination')}
              style={styles.button}
            />
          </View>
        </View>
      ))}
      <TextLink
        icon="bookmark-outline"
        label="Gestionar lugares guardados"
        disabled={busy}
        onPress={() => router.push('/passenger/(tabs)/profile/favorites')}
      />
      <Text style={styles.note}>
        Salida: {shownName(wishes.origin, 'Sin elegir')} · Destino:{' '}
        {shownName(wishes.destination, 'Sin elegir')}
      </Text>
    </>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  fill: { flex: 1, minWidth: 0 },
  card: {
    ...bordered(c),
    paddingHorizontal: 13,
    borderRadius: 14,
  },
  end: { flexDirection: 'row', alignItems: 'center', gap: 11, minHeight: 62, paddingVertical: 9 },
  dot: { width: 10, height: 10, borderRadius: 5, backgroundColor: c.green },
  start: { backgroundColor: c.blue },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  place: { ...texts.strong, color: c.text },
  note: { ...texts.note, lineHeight: 17, color: c.muted },
  saved: { gap: 6 },
  buttons: { flexDirection: 'row', gap: 8 },
  button: { flex: 1, minHeight: 44, paddingHorizontal: 8 },
}));
