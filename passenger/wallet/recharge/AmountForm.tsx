import { Text, TextInput, View } from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

import { amountIssue, presetAmounts, readAmount, vesText } from './rechargeRules';
import type { Recharge } from './useRecharge';

/** The form for the amount to recharge. */
export function AmountForm({ recharge }: { recharge: Recharge }) {
  const { styles, colors } = useThemed(sheet);
  const { amount, rate, busy, type, swap, create } = recharge;
  const { text, currency } = amount;
  const { typed, usd, ves } = readAmount(text, currency, rate);
  const hasRate = rate > 0;
  return (
    <>
      <View style={styles.head}>
        <Text style={styles.title}>Monto a recargar</Text>
        <Text style={styles.note}>Mínimo $1{hasRate && ` · Bs. ${vesText(rate)}`}</Text>
      </View>
      <View style={styles.presets}>
        {presetAmounts(currency, rate).map(({ value, label }) => {
          const isChosen = Math.abs(typed - value) < 0.001;
          return (
            <Press
              key={value}
              aria-selected={isChosen}
              disabled={busy}
              onPress={() => type(String(value))}
              style={[styles.preset, isChosen && styles.chosen]}
            >
              <Text numberOfLines={1} style={[styles.presetText, isChosen && styles.chosenText]}>
                {label}
              </Text>
            </Press>
          );
        })}
      </View>
      <View style={styles.field}>
        <TextInput
          accessibilityLabel="Monto"
          keyboardType="decimal-pad"
          selectTextOnFocus
          editable={!busy}
          value={text}
          onChangeText={type}
          style={styles.input}
        />
        <Press
          accessibilityLabel={`Moneda: ${currency}. Cambiar`}
          disabled={!hasRate || busy}
          onPress={swap}
          style={styles.currency}
        >
          <Text style={styles.currencyText}>{currency}</Text>
          <Icon name="swap-horizontal" size={18} color={colors.blueText} />
        </Press>
      </View>
      <View style={styles.preview}>
        <Text style={styles.eyebrow}>SALDO ESTIMADO A RECIBIR</Text>
        <Text style={styles.sum}>{usd >= 0 ? `$${usd.toFixed(2)}` : '—'}</Text>
        <Text style={styles.note}>
          {hasRate ? `≈ Bs. ${vesText(ves)} · BCV Bs. ${vesText(rate)}` : 'Tasa BCV no disponible'}
        </Text>
      </View>
      {recharge.detects && (
        <View style={styles.automatic}>
          <Icon name="flash-outline" size={19} color={colors.tealDark} />
          <View style={styles.words}>
            <Text style={styles.label}>Acreditación automática</Text>
            <Text style={styles.note}>El saldo se actualizará al confirmarse el pago.</Text>
          </View>
        </View>
      )}
      <Button
        large
        icon="arrow-forward"
        iconSide="after"
        label={busy ? 'Preparando…' : 'Continuar'}
        waiting={busy}
        disabled={busy || amountIssue(usd, rate, true) !== ''}
        onPress={create}
      />
    </>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  head: { flexDirection: 'row', alignItems: 'baseline', justifyContent: 'space-between', gap: 10 },
  title: { ...texts.strong, color: c.text },
  note: { ...texts.note, flexShrink: 1, color: c.muted },
  // Long amounts take a second row, and aren't cut.
  presets: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  preset: {
    flexGrow: 1,
    minWidth: '22%',
    minHeight: 46,
    paddingHorizontal: 4,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.md,
    borderWidth: 1,
    borderColor: c.line,
    backgroundColor: c.surfaceAlt,
  },
  chosen: { borderColor: c.blue, backgroundColor: c.brandNavy },
  presetText: { ...texts.label, color: c.text },
  chosenText: { color: c.white },
  field: {
    flexDirection: 'row',
    alignItems: 'center',
    borderRadius: radius.lg,
    borderWidth: 1,
    borderColor: c.line,
  },
  input: {
    flex: 1,
    minWidth: 0,
    paddingHorizontal: 16,
    paddingVertical: 11,
    fontFamily: fonts.black,
    fontSize: 26,
    color: c.text,
  },
  currency: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 48,
    paddingHorizontal: 16,
    borderLeftWidth: 1,
    borderLeftColor: c.line,
  },
  currencyText: { ...texts.strong, color: c.blueText },
  preview: { gap: 1, padding: 14, borderRadius: radius.lg, backgroundColor: c.surfaceAlt },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  sum: { fontFamily: fonts.black, fontSize: 24, color: c.text },
  automatic: { flexDirection: 'row', alignItems: 'center', gap: 10, paddingHorizontal: 4 },
  words: { flex: 1, minWidth: 0 },
  label: { ...texts.label, color: c.text },
}));
