import { useRouter } from 'expo-router';
import { Text, TextInput, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { IconButton } from '@/core/ui/IconButton';
import { Press } from '@/core/ui/Press';
import { Spinner } from '@/core/ui/Spinner';
import { plainDecimal } from '@/domain/coordinates';

import { useRide } from '../../live/rideContext';
import { isLiveRideRequest } from '../../stage';
import { usePlan, usePlanActions } from '../plannerContext';
import type { PlanState } from '../state';

const originQuestion = ({ origin, originLabel, destination }: PlanState) => ({
  mode: 'origin',
  returnTo: 'routes',
  lat: plainDecimal(origin.latitude),
  lng: plainDecimal(origin.longitude),
  label: originLabel,
  ...(destination && {
    otherLabel: destination.address || destination.label,
    otherLat: plainDecimal(destination.latitude),
    otherLng: plainDecimal(destination.longitude),
  }),
});

const destinationQuestion = ({ origin, originLabel, destination, query }: PlanState) => ({
  mode: 'destination',
  returnTo: 'routes',
  lat: plainDecimal((destination ?? origin).latitude),
  lng: plainDecimal((destination ?? origin).longitude),
  label: destination?.label ?? query,
  otherLabel: originLabel,
  otherLat: plainDecimal(origin.latitude),
  otherLng: plainDecimal(origin.longitude),
});

/** The fields for the pickup and the destination. */
export function TripInputs() {
  const { styles } = useThemed(sheet);
  return (
    <View style={styles.card}>
      <View aria-hidden style={styles.rail}>
        <View style={[styles.dot, styles.from]} />
        <View style={styles.way} />
        <View style={[styles.dot, styles.to]} />
      </View>
      <View style={styles.fields}>
        <Origin />
        <View style={styles.divider} />
        <Destination />
      </View>
    </View>
  );
}

function Origin() {
  const { styles } = useThemed(sheet);
  const router = useRouter();
  const { locateOrigin } = usePlanActions();
  const isDirect = usePlan((state) => state.isDirect);
  const question = usePlan(originQuestion);
  const label = usePlan(({ isLocating, originLabel }) =>
    isLocating ? 'Buscando tu ubicación…' : originLabel,
  );
  const pick = () => router.push({ pathname: '/passenger/(tabs)/place-picker', params: question });
  return (
    <View style={styles.row}>
      <Press
        accessibilityLabel={`Salida. ${label}`}
        disabled={isDirect}
        disabledOpacity={1}
        onPress={pick}
        style={styles.words}
      >
        <Text style={styles.eyebrow}>SALIDA</Text>
        <Text numberOfLines={2} style={styles.value}>
          {label}
        </Text>
      </Press>
      {!isDirect && (
        <>
          <IconButton icon="map-outline" label="Elegir salida en el mapa" onPress={pick} />
          <IconButton
            icon="locate"
            label="Usar mi ubicación"
            onPress={() => void locateOrigin(true)}
          />
        </>
      )}
    </View>
  );
}

function Destination() {
  const { styles, colors } = useThemed(sheet);
  const router = useRouter();
  const { typeDestination, clearDestination } = usePlanActions();
  const isDirect = usePlan((state) => state.isDirect);
  const query = usePlan((state) => state.query);
  const question = usePlan(destinationQuestion);
  // The destination can't be changed during a ride. Otherwise, the plan would no longer match the
  // ride.
  const isUnderWay = useRide(({ ride }) => isLiveRideRequest(ride));
  const isBusy = usePlan(
    ({ isRouting, isSuggesting, destination }) => isRouting || (isSuggesting && !destination),
  );
  return (
    <View style={styles.row}>
      <View style={styles.words}>
        <Text style={styles.eyebrow}>DESTINO</Text>
        <TextInput
          accessibilityLabel="Destino"
          value={query}
          onChangeText={typeDestination}
          placeholder="Escribe a dónde quieres ir"
          placeholderTextColor={colors.muted}
          readOnly={isUnderWay}
          returnKeyType="search"
          autoCorrect={false}
          style={styles.input}
        />
      </View>
      {!isDirect && (
        <IconButton
          icon="map-outline"
          label="Elegir destino en el mapa"
          disabled={isUnderWay}
          onPress={() =>
            router.push({ pathname: '/passenger/(tabs)/place-picker', params: question })
          }
        />
      )}
      {isBusy ? (
        <View style={styles.end}>
          <Spinner size="small" color={colors.blueText} />
        </View>
      ) : query ? (
        <IconButton
          icon="close"
          label="Borrar destino"
          disabled={isUnderWay}
          onPress={clearDestination}
        />
      ) : (
        <View style={styles.end}>
          <Icon name="search" size={19} color={colors.muted} />
        </View>
      )}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: {
    ...bordered(c),
    flexDirection: 'row',
    gap: 10,
    paddingLeft: 13,
    paddingRight: 6,
    paddingVertical: 6,
    borderRadius: 18,
  },
  rail: { alignItems: 'center', paddingVertical: 22 },
  dot: { width: 10, height: 10, borderRadius: 5 },
  from: { backgroundColor: c.blueText },
  way: { flex: 1, width: 2, backgroundColor: c.line },
  to: { backgroundColor: c.green },
  fields: { flex: 1, minWidth: 0 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 6, minHeight: 54 },
  words: { flex: 1, minWidth: 0, minHeight: 44, justifyContent: 'center', paddingVertical: 4 },
  eyebrow: { fontFamily: fonts.black, fontSize: 10, letterSpacing: 1.1, color: c.muted },
  value: { fontFamily: fonts.bold, fontSize: 14, lineHeight: 20, color: c.text },
  input: {
    minHeight: 30,
    // Room for the frame that browsers draw around the field in use.
    marginLeft: -6,
    paddingLeft: 6,
    paddingRight: 0,
    paddingVertical: 2,
    borderRadius: 8,
    // Otherwise, the frame would touch the word above the field.
    outlineOffset: -1,
    fontFamily: fonts.bold,
    fontSize: 14,
    color: c.text,
  },
  divider: { height: 1, backgroundColor: c.line },
  end: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
}));
