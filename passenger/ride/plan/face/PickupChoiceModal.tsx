import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { displayedNumber } from '@/core/tools/rows';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { Sheet } from '@/core/ui/Sheet';
import type { PickupMode } from '@/domain/rides';

import type { Quote } from '../quote';

interface Props {
  visible: boolean;
  preview: Quote | null;
  busy: boolean;
  /** Whether the vehicle may leave its trayecto for this passenger. */
  allowDirect: boolean;
  onClose: () => void;
  onChoose: (mode: PickupMode) => void;
}

const METERS_A_MINUTE = 80;

function walkOf(preview: Quote | null) {
  const told = preview?.pickupWalkMeters ?? preview?.pickupAccessMeters;
  const meters = Math.round(Math.max(0, displayedNumber(told) ?? 0));
  const minutes = displayedNumber(preview?.pickupWalkMinutes);
  return { meters, minutes: minutes ?? Math.max(1, Math.ceil(meters / METERS_A_MINUTE)) };
}

/** Asks a passenger who isn't on the trayecto whether they want to walk to it or be picked up. */
export function PickupChoiceModal(props: Props) {
  const { visible, preview, busy, allowDirect, onClose, onChoose } = props;
  const { styles, colors } = useThemed(sheet);
  const { meters, minutes } = walkOf(preview);
  return (
    <Sheet
      open={visible}
      eyebrow="TU RECOGIDA"
      title="Estás fuera de la trayectoria"
      caption={
        allowDirect
          ? 'Puedes caminar al trayecto o solicitar recogida exclusiva con el vehículo libre.'
          : 'Acércate al trayecto. La recogida fuera de él requiere reservar los cuatro puestos o un viaje privado.'
      }
      busy={busy}
      onClose={onClose}
    >
      <Press
        disabled={busy}
        onPress={() => onChoose('WALK_TO_PICKUP')}
        style={[styles.card, styles.recommended]}
      >
        <Icon name="walk" size={24} color={colors.green} />
        <View style={styles.words}>
          <View style={styles.row}>
            <Text style={styles.title}>Voy al trayecto</Text>
            <Text style={styles.badge}>MÁS RÁPIDO</Text>
          </View>
          <Text style={styles.text}>
            {`Te mostramos el punto sobre la trayectoria. Aproximadamente ${minutes} min · ${meters} m a pie.`}
          </Text>
        </View>
      </Press>
      <Press
        disabled={busy || !allowDirect}
        onPress={() => onChoose('AUTO_DETOUR')}
        style={styles.card}
      >
        <Icon name="car-sport" size={24} color={colors.blueText} />
        <View style={styles.words}>
          <Text style={styles.title}>Que Kelto venga por mí</Text>
          <Text style={styles.text}>
            {allowDirect
              ? 'El conductor acepta la recogida y el servidor cotiza el desvío vial.'
              : 'Solo con vehículo completo o privado.'}
          </Text>
        </View>
      </Press>
      <Text style={styles.text}>
        La disponibilidad final depende del recorrido y los pasajeros que ya tenga el Kelto.
      </Text>
    </Sheet>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 11,
    minHeight: 70,
    padding: 12,
    borderWidth: 1,
    borderRadius: 16,
    borderColor: c.line,
    backgroundColor: c.surfaceAlt,
  },
  recommended: { borderColor: c.green, backgroundColor: c.successSoft },
  words: { flex: 1, minWidth: 0, gap: 2 },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  title: { fontFamily: fonts.black, fontSize: 14, color: c.text },
  badge: { fontFamily: fonts.black, fontSize: 10, color: c.green },
  text: { fontFamily: fonts.medium, fontSize: 12.5, lineHeight: 17, color: c.muted },
}));
