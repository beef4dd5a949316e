import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';

import { usePlan, usePlanActions } from '../plannerContext';
import { fareFigures, isQuickDock, isQuoteValid, matchedQuote } from '../quoteFigures';
import type { PlanState } from '../state';
import { pickupIsMissing } from '../steps';
import { Note } from './Note';
import { QuietAction } from './QuietAction';
import { RetryQuote, useQuoteTrouble } from './QuoteTrouble';
import { surchargeText } from './texts';

interface Bar {
  label: string;
  line: string;
  value: string;
}

const NOW = 'TU PRECIO AHORA';

function barOf(state: PlanState): Bar {
  const { fare, part, seatFare, totalText, corridorOnly, pickupExtra, dropoffExtra } =
    fareFigures(state);
  if (fare) {
    const perSeat = seatFare === null ? '' : `${part(seatFare)} / puesto · `;
    const line = `${perSeat}Base ${part(fare.corridorUsd)} · Recogida +${part(pickupExtra)} · Bajada +${part(dropoffExtra)}`;
    return isQuickDock(state)
      ? { label: 'DESGLOSE DE LA TARIFA', line, value: '' }
      : { label: NOW, line, value: totalText };
  }
  if (state.isQuoting) return { label: NOW, line: 'Calculando tarifa…', value: '—' };
  if (corridorOnly !== null) {
    return {
      label: 'TARIFA BASE · NO RESERVABLE',
      line: `${part(seatFare)} / puesto · Sin desvíos · No disponible aún`,
      value: part(corridorOnly),
    };
  }
  const isUnpriced = state.quote?.code === 'FLAT_FARE_REQUIRED';
  return {
    label: NOW,
    line: isUnpriced
      ? 'Tarifa no disponible para este sentido'
      : 'Cotización pendiente o no disponible',
    value: '—',
  };
}

/** The price under the options, while they are being chosen. */
export function FareBar() {
  const { styles } = useThemed(sheet);
  const { returnToSearch } = usePlanActions();
  const isValid = usePlan(isQuoteValid);
  const isQuick = usePlan(isQuickDock);
  const isDirect = usePlan((state) => state.isDirect);
  const isQuoting = usePlan((state) => state.isQuoting);
  const bar = usePlan(barOf);
  const figures = usePlan(fareFigures);
  const isRefused = usePlan((state) => matchedQuote(state)?.available === false);
  const missing = usePlan(pickupIsMissing);
  const trouble = useQuoteTrouble();
  if (isQuick && isValid && !figures.hasSurcharges) return null;
  const surcharge = isQuick && isValid ? surchargeText(figures, 'incluido en el total') : '';
  return (
    <View style={styles.section}>
      <View style={styles.bar}>
        <View style={styles.words}>
          <Text style={styles.label}>{bar.label}</Text>
          <Text style={styles.line}>{bar.line}</Text>
        </View>
        {!!bar.value && <Text style={styles.value}>{bar.value}</Text>}
      </View>
      {!!surcharge && <Text style={styles.line}>{surcharge}</Text>}
      {isQuick && isValid && figures.otherExtra > 0 && (
        <Text style={styles.line}>
          {`Otros recargos incluidos: ${figures.part(figures.otherExtra)}`}
        </Text>
      )}
      {!isValid && !isQuoting && !trouble && <RetryQuote />}
      {!isQuick && !!missing && (
        <Note icon="warning-outline" tone="warning">
          {missing}
        </Note>
      )}
      {isDirect && isRefused && (
        <QuietAction
          icon="car-outline"
          label="Ver otros KELTO"
          hasChevron
          onPress={returnToSearch}
        />
      )}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  section: { gap: 7 },
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    padding: 11,
    borderRadius: 14,
    backgroundColor: c.sky,
  },
  words: { flex: 1, minWidth: 0, gap: 2 },
  label: { fontFamily: fonts.black, fontSize: 10, letterSpacing: 1, color: c.muted },
  line: { fontFamily: fonts.medium, fontSize: 11.5, lineHeight: 16, color: c.text },
  value: { fontFamily: fonts.black, fontSize: 19, color: c.text },
}));
