import { Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';

import { moneyVes } from '../money';

interface Props {
  amountVes: number;
  /** Whether the ride has ended. */
  completed: boolean;
  onClose: () => void;
}

/** Shown in the sheet once the money has arrived. */
export function ConfirmedTransfer({ amountVes, completed, onClose }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { bottom } = useSafeAreaInsets();
  return (
    <View style={[styles.page, { paddingBottom: 18 + bottom }]}>
      <View style={styles.halo}>
        <View style={styles.mark}>
          <Icon name="checkmark" size={32} color={colors.white} />
        </View>
      </View>
      <Text style={styles.eyebrow}>PAGO MÓVIL CONFIRMADO</Text>
      <Text accessibilityRole="header" style={styles.title}>
        ¡Todo listo!
      </Text>
      <Text style={styles.text}>
        Recibimos tu pago correctamente.{' '}
        {completed ? 'Tu viaje está registrado.' : 'Tu viaje continúa con normalidad.'}
      </Text>
      {amountVes > 0 && (
        <View style={styles.amountCard}>
          <Text style={styles.eyebrow}>MONTO PAGADO</Text>
          <Text style={styles.amount}>{moneyVes(amountVes)}</Text>
        </View>
      )}
      <View style={styles.facts}>
        <Fact label="Método" value="Pago móvil" />
        <Fact label="Estado" value="Confirmado" />
      </View>
      <Text style={styles.text}>No necesitas hacer nada más con este pago.</Text>
      <Button
        large
        label={completed ? 'Cerrar' : 'Continuar viaje'}
        onPress={onClose}
        style={styles.button}
      />
    </View>
  );
}

function Fact({ label, value }: { label: string; value: string }) {
  const { styles } = useThemed(sheet);
  return (
    <View style={styles.fact}>
      <Text style={styles.text}>{label}</Text>
      <Text style={styles.value}>{value}</Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  page: { alignItems: 'center', gap: 10, padding: 18, paddingTop: 24 },
  halo: { padding: 9, borderRadius: 40, backgroundColor: c.successSoft },
  mark: {
    width: 56,
    height: 56,
    borderRadius: 28,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.green,
  },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  title: { fontFamily: fonts.black, fontSize: 24, color: c.text },
  text: { ...texts.body, lineHeight: 19, textAlign: 'center', color: c.muted },
  amountCard: {
    alignSelf: 'stretch',
    alignItems: 'center',
    padding: 14,
    borderRadius: radius.lg,
    backgroundColor: c.surfaceAlt,
  },
  amount: { fontFamily: fonts.black, fontSize: 26, color: c.text },
  facts: { flexDirection: 'row', gap: 10 },
  fact: {
    flex: 1,
    alignItems: 'center',
    padding: 10,
    borderWidth: 1,
    borderColor: c.line,
    borderRadius: radius.md,
  },
  value: { ...texts.strong, color: c.text },
  button: { alignSelf: 'stretch' },
}));
