import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';

import { RideChoices } from '../kit/RideChoices';
import { RideSeatSelector } from '../kit/RideSeatSelector';
import { RideSection } from '../kit/RideSection';
import { RideComfortSelector, RideTypeSelector } from '../kit/selectors';
import type { AutomaticSearch, SearchState } from './automaticSearch';
import type { AutomaticParams } from './rules';

export interface PartProps {
  search: AutomaticSearch;
  params: AutomaticParams;
  state: SearchState;
}

/** The choices of the automatic request: in which direction, how, and with how many seats. */
export function Wishes({
  search: { choose },
  params,
  state: { wishes, busy, isUncertain },
}: PartProps) {
  const { styles, colors } = useThemed(sheet);
  const { directionId, rideType, comfort, seats, pickup } = wishes;
  const isPrivate = rideType === 'PRIVATE';
  const disabled = busy || isUncertain;
  return (
    <>
      <RideSection icon="swap-horizontal-outline" title="¿Hacia dónde vas?">
        <RideChoices
          items={params.directions.map((direction) => ({
            icon: 'navigate-outline' as const,
            ...direction,
          }))}
          value={directionId}
          onChange={(id) => choose({ directionId: id })}
          disabled={disabled}
        />
      </RideSection>
      <RideSection
        number={1}
        title="¿Cómo quieres viajar?"
        detail="Elige si compartes el Kelto o lo reservas completo."
      >
        <RideTypeSelector
          value={rideType}
          onChange={(type) => choose({ rideType: type })}
          disabled={disabled}
        />
      </RideSection>
      <RideSection icon="snow-outline" title="¿Con aire acondicionado?">
        <RideComfortSelector
          value={comfort}
          onChange={(next) => choose({ comfort: next })}
          disabled={disabled}
        />
      </RideSection>
      <RideSection
        number={2}
        title={isPrivate ? '¿Cuántas personas van?' : '¿Cuántos puestos necesitas?'}
        detail={
          isPrivate
            ? 'El vehículo completo queda reservado para ti.'
            : 'El precio se calcula según los puestos reservados.'
        }
      >
        <RideSeatSelector
          value={seats}
          onChange={(next) => choose({ seats: next })}
          privateRide={isPrivate}
          disabled={disabled}
        />
      </RideSection>
      {isPrivate || seats === 4 ? (
        <RideSection number={3} title="¿Cómo quieres que te recojamos?">
          <RideChoices
            variant="pickup"
            value={pickup}
            onChange={(next) => choose({ pickup: next })}
            disabled={disabled}
            items={[
              {
                id: 'WALK_TO_PICKUP',
                label: 'Voy al trayecto',
                icon: 'walk',
                detail: 'Punto de encuentro',
              },
              {
                id: 'AUTO_DETOUR',
                label: 'Kelto viene por mí',
                icon: 'car-sport',
                detail: 'Recogida directa según cotización',
              },
            ]}
          />
        </RideSection>
      ) : (
        <View style={styles.fixed}>
          <Icon name="walk" size={20} color={colors.blueText} />
          <View style={styles.words}>
            <Text style={styles.strong}>Recogida en el trayecto</Text>
            <Text style={styles.text}>Bajada libre · Sin desvíos</Text>
          </View>
        </View>
      )}
    </>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  fixed: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    padding: 11,
    borderRadius: 14,
  },
  words: { flex: 1, minWidth: 0 },
  strong: { fontFamily: fonts.bold, fontSize: 13, color: c.text },
  text: { fontFamily: fonts.medium, fontSize: 11.5, lineHeight: 16, color: c.muted },
}));
