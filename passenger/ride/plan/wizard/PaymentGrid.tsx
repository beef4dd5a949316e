import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { FirstMoment } from '@/core/ui/FirstMoment';
import type { IconName } from '@/core/ui/Icon';
import {
  isInBolivars,
  OFFERED_PAYMENT_METHODS,
  type OfferedPaymentMethod,
} from '@/domain/tripPayment';

import { RidePaymentOption } from '../../kit/RidePaymentOption';
import { moneyUsd, moneyVes } from '../../money';
import { quickPaymentIssue } from '../../payment/paymentMethods';
import { usePlan, usePlanActions } from '../plannerContext';
import {
  FREE,
  fareFigures,
  isKeltosTreat,
  isQuickDock,
  isQuoteValid,
  isServerDemo,
  meansOf,
} from '../quoteFigures';
import type { PlanState } from '../state';
import { Note } from './Note';
import { paymentNote, rateText } from './texts';

const OPTIONS: Record<OfferedPaymentMethod, { title: string; icon: IconName }> = {
  KELTO_BALANCE: { title: 'Saldo Kelto', icon: 'wallet-outline' },
  PAGO_MOVIL: { title: 'Pago móvil', icon: 'phone-portrait-outline' },
  CASH: { title: 'Efectivo en bolívares', icon: 'cash-outline' },
  USD_CASH: { title: 'Efectivo en dólares', icon: 'logo-usd' },
};

function isClosed(state: PlanState, method: OfferedPaymentMethod): boolean {
  const means = meansOf(state);
  const { total, totalVes, rate, fare } = fareFigures(state);
  if (method === 'KELTO_BALANCE') {
    return means === null || (total !== null && means < total);
  }
  if (!isInBolivars(method)) return false;
  if (rate === null) return true;
  if (!isQuickDock(state) || !isQuoteValid(state)) return false;
  const issue = quickPaymentIssue(method, total, totalVes, fare?.exchangeRate ?? 0, means);
  return issue !== null;
}

/** The payment methods, each with what the ride would cost. */
export function PaymentGrid() {
  const { styles } = useThemed(sheet);
  const { choosePayment } = usePlanActions();
  const isQuick = usePlan(isQuickDock);
  const chosen = usePlan(({ paymentMethod }) => paymentMethod);
  const balance = usePlan(({ balanceUsd }) => balanceUsd ?? 0);
  const closed = usePlan((state) =>
    OFFERED_PAYMENT_METHODS.map((method) => isClosed(state, method)),
  );
  const { total, totalVes, rate } = usePlan(fareFigures);
  const hasFreeRide = usePlan((state) => state.hasFreeRide);
  const isShort = usePlan((state) => isQuoteValid(state) && (meansOf(state) ?? 0) < (total ?? 0));
  const note = usePlan((state) =>
    isQuickDock(state) && isQuoteValid(state) && (isServerDemo(state) || state.paymentMethod)
      ? paymentNote(state, 'Viaje de prueba · Sin cobro ni reserva real.')
      : '',
  );
  const subtitles: Record<OfferedPaymentMethod, string> = {
    KELTO_BALANCE: hasFreeRide ? 'Tu viaje gratis' : `Disponible $${balance.toFixed(2)}`,
    PAGO_MOVIL: 'Transferencia a KELTO · Verificación automática',
    CASH: 'Paga al conductor',
    USD_CASH: 'Paga al conductor',
  };
  const amountOf = (method: OfferedPaymentMethod) => {
    if (isKeltosTreat(method, { balanceUsd: balance, hasFreeRide })) return FREE;
    return isInBolivars(method) ? moneyVes(totalVes) : moneyUsd(total);
  };
  return (
    <View accessibilityRole="radiogroup" style={styles.grid}>
      {isQuick && (
        <Text accessibilityRole="header" style={styles.title}>
          Forma de pago
        </Text>
      )}
      {OFFERED_PAYMENT_METHODS.map((method, index) => (
        <RidePaymentOption
          key={method}
          {...OPTIONS[method]}
          subtitle={subtitles[method]}
          amount={amountOf(method)}
          selected={chosen === method}
          disabled={closed[index]}
          compact={isQuick}
          recommended={method === 'KELTO_BALANCE'}
          onPress={() => choosePayment(method)}
        />
      ))}
      {isInBolivars(chosen) && rate !== null && <Text style={styles.rate}>{rateText(rate)}</Text>}
      {isShort && (
        <Note icon="alert-circle-outline" tone="warning">
          {`Saldo Kelto insuficiente para ${moneyUsd(total)}. Puedes usar otra forma de pago.`}
        </Note>
      )}
      {!!note && <Note icon="shield-checkmark-outline">{note}</Note>}
      {/* A choice may remove a note, which moves the list. A second tap must not choose another
          method. */}
      <FirstMoment of={chosen} />
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  grid: { gap: 6 },
  title: { fontFamily: fonts.black, fontSize: 14, color: c.text },
  rate: {
    alignSelf: 'flex-start',
    paddingHorizontal: 10,
    paddingVertical: 5,
    borderRadius: 10,
    fontFamily: fonts.bold,
    fontSize: 11.5,
    color: c.text,
    backgroundColor: c.infoSoft,
  },
}));
