import { useState } from 'react';
import { ScrollView, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { displayedNumber } from '@/core/tools/rows';
import { bordered } from '@/core/ui/bordered';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';
import type { FareCharge, FareChargePreview } from '@/domain/money';
import { useWordRoom } from '@/passenger/kit/useWordRoom';

import { chargeBolivars, formatChargeUsd, joined } from './fareCharge';

interface Props {
  charge: FareCharge;
  preview?: FareChargePreview | null;
  isAnswering: boolean;
  onAnswer: (accepts: boolean) => void;
}

/** Limits the text size of the total, which would otherwise leave too little room above it. */
const LARGEST = 1.3;

/** The fare that the driver asks for. It is only paid from the balance if the passenger agrees. */
export function FareQuestion({ charge, preview, isAnswering, onAnswer }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { top, bottom } = useSafeAreaInsets();
  const [accepts, setAccepts] = useState(false);
  const refuseRoom = useWordRoom(100);
  const payRoom = useWordRoom(130);
  const isShort = preview?.canConfirm === false;
  const answer = (next: boolean) => {
    setAccepts(next);
    onAnswer(next);
  };
  return (
    <View style={[styles.page, { paddingTop: 16 + top, paddingBottom: 14 + bottom }]}>
      <ScrollView style={styles.scroll} contentContainerStyle={styles.content}>
        <View style={styles.head}>
          <View style={styles.code}>
            <Icon name="qr-code-outline" size={26} color={colors.onLime} />
          </View>
          <Text style={styles.eyebrow}>SOLICITUD DE COBRO</Text>
          <Text accessibilityRole="header" style={styles.title}>
            Confirma tu pasaje
          </Text>
          <Text style={styles.subtitle}>
            Revisa los datos antes de autorizar. El saldo solo se descuenta cuando confirmas.
          </Text>
        </View>

        <View style={styles.card}>
          <View style={styles.row}>
            <Text style={styles.badge}>{charge.route?.code || 'TRAYECTO'}</Text>
            <View style={styles.words}>
              <Text numberOfLines={2} style={styles.strong}>
                {charge.route?.name || 'Trayecto Kelto'}
              </Text>
              <Text style={styles.note}>
                {joined(charge.fare?.label, charge.unit?.code, charge.unit?.plate)}
              </Text>
            </View>
          </View>
          <View style={styles.driver}>
            <Text style={styles.eyebrow}>CONDUCTOR</Text>
            <Text style={styles.strong}>{charge.driverName || 'Conductor Kelto'}</Text>
          </View>
        </View>

        <View style={styles.card}>
          <Line label="Pasaje" value={charge.baseAmountVes} />
          <Line label="Servicio Kelto (10%)" value={charge.feeAmountVes} />
        </View>
      </ScrollView>
      <View style={styles.dock}>
        <View style={styles.total}>
          <Text style={styles.eyebrow}>TOTAL</Text>
          <View style={styles.sums}>
            <Text maxFontSizeMultiplier={LARGEST} style={styles.sum}>
              {chargeBolivars(charge.totalAmountVes)}
            </Text>
            <Text style={styles.note}>≈ ${formatChargeUsd(charge)}</Text>
          </View>
        </View>
        {isShort && (
          <View style={styles.short}>
            <Icon name="alert-circle-outline" size={20} color={colors.warning} />
            <View style={styles.words}>
              <Text style={styles.strong}>Saldo insuficiente</Text>
              <Text style={styles.note}>
                Disponible: ${dollars(preview.balanceAvailableUsd)} · Faltan $
                {dollars(preview.missingUsd)}
              </Text>
            </View>
          </View>
        )}
      </View>
      <View style={styles.buttons}>
        <Button
          large
          kind="quiet"
          label="Rechazar"
          disabled={isAnswering}
          loading={isAnswering && !accepts}
          onPress={() => answer(false)}
          style={[styles.button, refuseRoom]}
        />
        <Button
          large
          label="Confirmar pago"
          disabled={isAnswering || isShort}
          loading={isAnswering && accepts}
          onPress={() => answer(true)}
          style={[styles.main, payRoom]}
        />
      </View>
    </View>
  );
}

const dollars = (value: unknown) => (displayedNumber(value) ?? 0).toFixed(2);

function Line({ label, value }: { label: string; value: unknown }) {
  const { styles } = useThemed(sheet);
  return (
    <View style={styles.line}>
      <Text style={styles.lineLabel}>{label}</Text>
      <Text style={styles.lineValue}>{chargeBolivars(value)}</Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  page: {
    flex: 1,
    alignSelf: 'center',
    width: '100%',
    gap: 12,
    paddingHorizontal: 18,
    backgroundColor: c.background,
  },
  scroll: { flex: 1, width: '100%', maxWidth: 560, alignSelf: 'center' },
  content: { flexGrow: 1, justifyContent: 'center', gap: 12 },
  head: { alignItems: 'center', gap: 4, marginBottom: 4 },
  code: {
    width: 52,
    height: 52,
    marginBottom: 5,
    borderRadius: 17,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.lime,
  },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  title: { fontFamily: fonts.black, fontSize: 24, color: c.text },
  subtitle: { ...texts.body, lineHeight: 19, textAlign: 'center', color: c.muted },
  card: {
    ...bordered(c),
    gap: 10,
    padding: 14,
    borderRadius: radius.lg,
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  badge: {
    paddingHorizontal: 9,
    paddingVertical: 7,
    borderRadius: 10,
    overflow: 'hidden',
    fontFamily: fonts.black,
    fontSize: 13,
    color: c.white,
    backgroundColor: c.blue,
  },
  words: { flex: 1, minWidth: 0, gap: 1 },
  strong: { ...texts.strong, color: c.text },
  note: { ...texts.note, color: c.muted },
  driver: { gap: 2, paddingTop: 10, borderTopWidth: 1, borderTopColor: c.line },
  line: { flexDirection: 'row', justifyContent: 'space-between', gap: 12 },
  lineLabel: { ...texts.body, color: c.muted },
  lineValue: { ...texts.label, color: c.text },
  total: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingTop: 10,
    borderTopWidth: 1,
    borderTopColor: c.line,
  },
  dock: { gap: 8, width: '100%', maxWidth: 560, alignSelf: 'center' },
  sums: { marginLeft: 'auto', alignItems: 'flex-end' },
  sum: { fontFamily: fonts.black, fontSize: 25, textAlign: 'right', color: c.text },
  short: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    padding: 12,
    borderRadius: radius.lg,
    backgroundColor: c.warningSoft,
  },
  buttons: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: 10,
    width: '100%',
    maxWidth: 560,
    alignSelf: 'center',
  },
  button: { flex: 2 },
  main: { flex: 3 },
}));
