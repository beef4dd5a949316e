import { useState } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { displayedNumber, objectRows } from '@/core/tools/rows';
import { Icon } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';
import type { QuoteOption } from '@/domain/rides';
import { RideChoices } from '@/passenger/ride/kit/RideChoices';
import { RideHeader } from '@/passenger/ride/kit/RideHeader';
import { RideSeatSelector } from '@/passenger/ride/kit/RideSeatSelector';
import { RideSection } from '@/passenger/ride/kit/RideSection';

import type { Wizard } from '../useWizard';
import { pickupModeOf, type Wishes } from '../wishes';
import { FoldOut } from './FoldOut';
import { Toggle } from './Toggle';

interface Props {
  wizard: Wizard;
}

export function OptionsStep({ wizard }: Props) {
  const { styles } = useThemed(sheet);
  const { wishes, rules, busy, change } = wizard;
  const isAlone = wishes.partySize === 4;
  return (
    <>
      <RideHeader title="Personaliza tu viaje" />
      <RideSection title="Puestos" icon="people-outline">
        <RideSeatSelector
          value={wishes.partySize}
          availableSeats={rules?.maxSeats}
          disabled={busy}
          onChange={(partySize) => change({ partySize, pickupChoice: 'WALK_TO_PICKUP' })}
        />
      </RideSection>
      <CheckedWays wizard={wizard} />
      <RideSection title="Recogida" icon="walk-outline">
        {!isAlone && (
          <Text style={styles.note}>
            La recogida fuera del trayecto requiere reservar los cuatro puestos.
          </Text>
        )}
        <RideChoices
          variant="mode"
          items={[
            ...(isAlone
              ? [
                  {
                    id: 'AUTO_DETOUR',
                    label: 'Recogida directa',
                    icon: 'car-outline' as const,
                  } as const,
                ]
              : []),
            { id: 'WALK_TO_PICKUP', label: 'Caminar al trayecto', icon: 'walk-outline' } as const,
          ]}
          value={pickupModeOf(wishes)}
          disabled={busy}
          onChange={(pickupChoice) => change({ pickupChoice })}
        />
      </RideSection>
      <RideSection title="Bajada" icon="flag-outline">
        <RideChoices
          variant="mode"
          items={[
            { id: 'CORRIDOR', label: 'Sobre el trayecto', icon: 'git-commit-outline' },
            { id: 'DIRECT_DESTINATION', label: 'Bajada directa', icon: 'flag-outline' },
          ]}
          value={wishes.arrivalMode}
          disabled={busy}
          onChange={(arrivalMode) => change({ arrivalMode })}
        />
        <Text style={styles.note}>
          La recogida o bajada directa puede tener un recargo por desvío.
        </Text>
      </RideSection>
      <Driver wizard={wizard} />
      <View style={styles.payment}>
        <Icon name="lock-closed-outline" size={18} color={styles.note.color} />
        <View style={styles.fill}>
          <Text style={styles.label}>Saldo KELTO</Text>
          <Text style={styles.note}>Único método de pago · activación manual</Text>
        </View>
      </View>
    </>
  );
}

const WAYS: Record<string, string> = {
  WALK_TO_PICKUP: 'Caminar a recogida',
  AUTO_DETOUR: 'Recogida directa',
  CORRIDOR: 'Bajar sobre el trayecto',
  DIRECT_DESTINATION: 'Bajada directa',
};

export function wayText(option: QuoteOption): string {
  const { mode, available, reason } = option;
  const number = (value: unknown) => displayedNumber(value) ?? 0;
  const result = () => {
    if (!available) {
      return String(reason) === 'ROAD_UNAVAILABLE'
        ? 'Distancia vial sin verificar'
        : 'Fuera del límite';
    }
    if (mode === 'WALK_TO_PICKUP' || mode === 'CORRIDOR') {
      return `${number(option.walkDistanceMeters)} m a pie`;
    }
    const extra = displayedNumber(option.extraUsd);
    const way = `${(number(option.detourMeters) / 1000).toFixed(2)} km adicionales`;
    return extra === null ? way : `${way} · +$${extra.toFixed(2)}`;
  };
  return `${WAYS[mode] ?? mode}: ${result()}`;
}

/** The options that the service has found for this trip, even if there was no price. */
function CheckedWays({ wizard: { preview } }: Props) {
  const { styles } = useThemed(sheet);
  if (!preview) return null;
  const { compatibleRoute, pickupOptions, destinationOptions } = preview;
  const ways = [pickupOptions, destinationOptions].flatMap((options) =>
    objectRows<QuoteOption>(options).filter(({ mode }) => Boolean(mode)),
  );
  return (
    <>
      {!!compatibleRoute?.name && (
        <Text style={styles.label}>Trayecto compatible: {compatibleRoute.name}</Text>
      )}
      {(pickupOptions ?? destinationOptions) && (
        <RideSection title="Alternativas verificadas" icon="checkmark-done-outline">
          {ways.map((option) => (
            <Text key={option.mode} style={styles.text}>
              {wayText(option)}
            </Text>
          ))}
          <Text style={styles.note}>
            Cambia la modalidad y calcula nuevamente. La reserva requiere una cotización válida.
          </Text>
        </RideSection>
      )}
    </>
  );
}

const SUMMARIES: Record<Wishes['preference'], string> = {
  ANY: 'Cualquier conductor compatible',
  FAVORITES: 'Solo favoritos',
  DRIVER: 'Conductor elegido',
};

function Driver({ wizard }: Props) {
  const { styles } = useThemed(sheet);
  const [isOpen, setIsOpen] = useState(false);
  const { wishes, rules, favorites, busy, change } = wizard;
  const { preference, driverId, fallbackAllowed } = wishes;
  const choose = (next: Wishes['preference'], id = '') =>
    change({ preference: next, driverId: id });
  return (
    <FoldOut
      title="Conductor y reemplazo"
      summary={`${SUMMARIES[preference]} · Activación manual`}
      isOpen={isOpen}
      onToggle={() => setIsOpen(!isOpen)}
    >
      <Text style={styles.label}>Conductor</Text>
      <View accessibilityRole="radiogroup" style={styles.choices}>
        <Toggle
          label="Cualquier conductor compatible"
          isOn={preference === 'ANY'}
          disabled={busy}
          onPress={() => choose('ANY')}
        />
        {favorites.length > 0 && (
          <Toggle
            label="Solo mis favoritos"
            isOn={preference === 'FAVORITES'}
            disabled={busy}
            onPress={() => choose('FAVORITES')}
          />
        )}
        {favorites.map(({ id, name }) => (
          <Toggle
            key={id}
            label={name}
            isOn={preference === 'DRIVER' && driverId === id}
            disabled={busy}
            onPress={() => choose('DRIVER', id)}
          />
        ))}
      </View>
      <Text style={styles.label}>Si el conductor no puede cumplir</Text>
      {rules?.fallback ? (
        <Toggle
          isSwitch
          label="Permitir otro conductor compatible"
          isOn={fallbackAllowed}
          disabled={busy}
          onPress={() => change({ fallbackAllowed: !fallbackAllowed })}
        />
      ) : (
        <Text style={styles.text}>No disponible para nuevas reservas.</Text>
      )}
      <Text style={styles.note}>
        Si autorizas el reemplazo, la reserva puede volver a la agenda de otros conductores, incluso
        si elegiste un favorito. No se garantiza otro conductor.
      </Text>
    </FoldOut>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  fill: { flex: 1, minWidth: 0 },
  label: { ...texts.label, color: c.text },
  text: { ...texts.body, color: c.text },
  note: { ...texts.note, lineHeight: 17, color: c.muted },
  choices: { gap: 7 },
  payment: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 11,
    paddingHorizontal: 13,
    paddingVertical: 9,
    borderWidth: 1,
    borderRadius: 14,
    borderColor: c.line,
    backgroundColor: c.surfaceAlt,
  },
}));
