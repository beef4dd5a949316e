import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Button } from '@/core/ui/Button';
import { texts } from '@/core/ui/texts';
import { humanPlaceLabel } from '@/domain/placeLabels';
import { frequencyLabel } from '@/domain/schedule';
import { RideHeader } from '@/passenger/ride/kit/RideHeader';

import type { Wizard } from '../useWizard';
import { countOf, pickupModeOf } from '../wishes';
import { QuoteCard } from './QuoteCard';

interface Props {
  wizard: Wizard;
}

export function ReviewStep({ wizard }: Props) {
  const { styles } = useThemed(sheet);
  return (
    <>
      <RideHeader title="Revisa tu reserva" />
      <View style={styles.card}>
        {reviewOf(wizard).map(([eyebrow, text]) => (
          <View key={eyebrow} style={styles.line}>
            <Text style={styles.eyebrow}>{eyebrow}</Text>
            <Text style={styles.text}>{text}</Text>
          </View>
        ))}
      </View>
      {wizard.quote ? (
        <QuoteCard wizard={wizard} quote={wizard.quote} />
      ) : (
        <>
          <Text style={styles.missing}>Necesitas una cotización vigente.</Text>
          <Button
            icon="calculator-outline"
            label="Calcular tarifa"
            disabled={wizard.busy}
            onPress={wizard.calculate}
          />
        </>
      )}
    </>
  );
}

function reviewOf({ wishes, favorites }: Wizard): [eyebrow: string, text: string][] {
  const { origin, destination, partySize, preference, driverId } = wishes;
  const count = countOf(wishes);
  const driver = {
    ANY: 'Cualquier conductor',
    FAVORITES: 'Mis favoritos',
    DRIVER: favorites.find(({ id }) => id === driverId)?.name ?? 'Conductor elegido',
  }[preference];
  const pickup =
    pickupModeOf(wishes) === 'AUTO_DETOUR' ? 'Recogida directa' : 'Caminar al trayecto';
  const arrival = wishes.arrivalMode === 'CORRIDOR' ? 'Bajada en trayecto' : 'Destino directo';
  const date = wishes.date.split('-').reverse().join('/');
  return [
    [
      'RECORRIDO',
      `${humanPlaceLabel(origin.label, 'Recogida')} → ${humanPlaceLabel(destination.label, 'Destino')}`,
    ],
    ['FECHA Y HORA', `${date} · ${wishes.time} (Venezuela)`],
    ['FRECUENCIA', `${frequencyLabel[wishes.frequency]} · ${count} viaje(s)`],
    ['PREFERENCIAS', `${partySize} puesto(s) · ${driver}`],
    ['RECOGIDA Y BAJADA', `${pickup} · ${arrival}`],
    ['PAGO Y ACTIVACIÓN', 'Saldo KELTO · Manual'],
  ];
}

const sheet = createThemedStyleSheet((c) => ({
  card: {
    ...bordered(c),
    gap: 8,
    padding: 13,
    borderRadius: 14,
  },
  line: { gap: 1 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  text: { ...texts.label, color: c.text },
  missing: { ...texts.strong, textAlign: 'center', color: c.text },
}));
