import { Text } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { Card } from '@/core/ui/Card';
import { texts } from '@/core/ui/texts';
import { Choices } from '@/driver/home/kit/Choices';
import { financeUsdText } from '@/driver/kit/formats';

import type { FinanceReport } from './finance';
import { Lines } from './Lines';

const PERIODS = { today: 'Hoy', week: '7 días', month: '30 días' };
export type Period = keyof typeof PERIODS;

interface Props {
  finance: FinanceReport;
  period: Period;
  onPeriod: (period: Period) => void;
}

export function NetEarnings({ finance, period, onPeriod }: Props) {
  const { styles } = useThemed(sheet);
  const { earnings } = finance;
  const breakdown = finance.earningsBreakdown?.[period];
  const whole = { today: earnings.todayUsd, week: earnings.weekUsd, month: earnings.monthUsd };
  return (
    <Card style={styles.card}>
      <Text accessibilityRole="header" style={styles.title}>
        Ganancia neta
      </Text>
      <Choices choices={PERIODS} chosen={period} onChoose={onPeriod} />
      <Text maxFontSizeMultiplier={1.4} style={styles.amount}>
        {financeUsdText(breakdown?.netUsd ?? whole[period])}
      </Text>
      {breakdown ? (
        <>
          <Text style={styles.note}>
            {breakdown.rides ?? 0} viajes contabilizados · Antes de gastos propios
          </Text>
          <Lines lines={linesOf(breakdown)} />
          <Text style={styles.note}>
            Los cobros directos ya están en tus manos. La comisión se compensa con tu cuenta KELTO;
            el saldo disponible no equivale a todas tus ganancias.
          </Text>
        </>
      ) : (
        <Text style={styles.note}>Actualiza la API para consultar el desglose por canal.</Text>
      )}
    </Card>
  );
}

type Breakdown = NonNullable<NonNullable<FinanceReport['earningsBreakdown']>[Period]>;

function linesOf(breakdown: Breakdown): [string, string][] {
  const { grossUsd, commissionUsd, directGrossUsd, directNetUsd, platformNetUsd, otherNetUsd } =
    breakdown;
  // The service may send these amounts as strings.
  const text = (value: unknown) => financeUsdText(value == null ? value : Number(value));
  const lines: [string, string][] = [
    ['Bruto de viajes realizados', text(grossUsd)],
    ['Comisiones KELTO', text(commissionUsd == null ? commissionUsd : -commissionUsd)],
    ['Cobrado directamente (bruto)', text(directGrossUsd)],
    ['Ganancia neta de cobros directos', text(directNetUsd)],
    ['Ganancia neta gestionada por KELTO', text(platformNetUsd)],
  ];
  if (otherNetUsd !== 0) lines.push(['Otros canales (neto)', text(otherNetUsd)]);
  return lines;
}

const sheet = createThemedStyleSheet((c) => ({
  card: { gap: 11 },
  title: { ...texts.section, color: c.text },
  amount: { fontFamily: fonts.black, fontSize: 30, lineHeight: 36, color: c.text },
  note: { ...texts.note, lineHeight: 17, color: c.muted },
}));
