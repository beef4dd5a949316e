import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Button } from '@/core/ui/Button';
import { Card } from '@/core/ui/Card';
import { Icon } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';
import { rateText } from '@/driver/kit/formats';

import type { FinanceReport } from './finance';

interface Props {
  finance: FinanceReport;
  onEditPayout: () => void;
}

/** Where administration sends the driver's money. */
export function PayoutTab({ finance, onEditPayout }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { payout, exchangeRate } = finance;
  const isComplete = payout?.complete === true;
  const details = [
    ['Banco', payout?.bankCode],
    ['Teléfono', payout?.phone],
    ['Titular', payout?.holderName],
    ['Documento', payout?.documentId],
  ];
  return (
    <>
      <Card style={styles.card}>
        <View style={styles.line}>
          <View style={styles.words}>
            <Text style={styles.eyebrow}>PAGO MÓVIL</Text>
            <Text accessibilityRole="header" style={styles.title}>
              {isComplete ? 'Cuenta configurada' : 'Configura dónde recibirás tu dinero'}
            </Text>
          </View>
          {isComplete && <View style={styles.dot} />}
          <Text style={[styles.mark, isComplete && styles.ready]}>
            {isComplete ? 'LISTO' : 'PENDIENTE'}
          </Text>
        </View>
        {isComplete ? (
          <View style={styles.details}>
            {details.map(([name, value]) => (
              <View key={name} accessible style={styles.detail}>
                <Text style={styles.name}>{name}</Text>
                <Text
                  numberOfLines={name === 'Titular' ? 1 : undefined}
                  style={[styles.value, styles.words]}
                >
                  {value || '—'}
                </Text>
              </View>
            ))}
          </View>
        ) : (
          <Text style={styles.note}>
            Agrega banco, teléfono, titular y documento para que administración pueda enviarte las
            liquidaciones.
          </Text>
        )}
        <Button
          label={isComplete ? 'Editar datos de cobro' : 'Configurar Pago Móvil'}
          icon={isComplete ? 'create-outline' : 'add-circle-outline'}
          kind={isComplete ? 'quiet' : 'lime'}
          onPress={onEditPayout}
        />
      </Card>
      <Card style={styles.rate}>
        <Icon name="swap-horizontal" size={22} color={colors.blueText} />
        <View style={styles.words}>
          <Text style={styles.eyebrow}>TASA DE REFERENCIA</Text>
          <Text style={styles.value}>{rateText(exchangeRate, 'BCV · Bs. ')}</Text>
          <Text style={styles.note}>Se usa para calcular el equivalente en bolívares.</Text>
        </View>
      </Card>
    </>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: { gap: 14 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  words: { flex: 1, minWidth: 0, gap: 2 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  title: { ...texts.section, color: c.text },
  dot: { width: 7, height: 7, marginRight: -4, borderRadius: 4, backgroundColor: c.green },
  mark: { ...texts.eyebrow, color: c.warning },
  ready: { color: c.green },
  details: { gap: 9 },
  detail: { flexDirection: 'row', alignItems: 'baseline', gap: 8 },
  name: { minWidth: 78, ...texts.body, color: c.muted },
  value: { ...texts.strong, color: c.text },
  note: { ...texts.note, lineHeight: 17, color: c.muted },
  rate: { flexDirection: 'row', alignItems: 'center', gap: 12 },
}));
