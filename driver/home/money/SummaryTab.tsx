import { useRouter } from 'expo-router';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { Card } from '@/core/ui/Card';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { venezuelanNumber } from '@/domain/venezuelanNumber';
import { Figures } from '@/driver/home/kit/Figures';
import { Bar } from '@/driver/kit/Bar';
import { bolivarsText, financeUsdText, rateText, usdText } from '@/driver/kit/formats';

import DriverDebtPayment from './DriverDebtPayment';
import { debtOf, type FinanceReport } from './finance';
import { LevelCard } from './LevelCard';
import { currentLiquidation, officeHours, payoutDays, withdrawalLabel } from './liquidations';
import { NetEarnings, type Period } from './NetEarnings';

interface Props {
  finance: FinanceReport;
  /** The last refresh failed. The payment is hidden then, since the debt may be gone. */
  isStale: boolean;
  prioritizeDebtPayment: boolean;
  period: Period;
  onPeriod: (period: Period) => void;
  onRefresh: () => void;
  onLiquidations: () => void;
}

export function SummaryTab({ finance, isStale, prioritizeDebtPayment, ...props }: Props) {
  const { period, onPeriod, onRefresh, onLiquidations } = props;
  const router = useRouter();
  const { earnings, passages, averageFareUsd } = finance;
  const openReputation = () => router.push('/reputation');
  // The key keeps the payment's order on the screen when it moves to another position in the list.
  const payment = !isStale && (
    <DriverDebtPayment key="payment" debt={debtOf(finance)} onRefresh={onRefresh} />
  );
  return (
    <>
      {prioritizeDebtPayment && payment}
      <Balance finance={finance} />
      <DebtLimit finance={finance} onPress={openReputation} />
      <PolicyWarning finance={finance} />
      <DebtBox finance={finance} />
      {!prioritizeDebtPayment && payment}
      <NetEarnings finance={finance} period={period} onPeriod={onPeriod} />
      <LevelCard finance={finance} onPress={openReputation} />
      <Card>
        <Figures
          figures={[
            { eyebrow: 'ACUMULADO', value: usdText(earnings.lifetimeUsd), label: '' },
            { eyebrow: 'VIAJES · 30 DÍAS', value: String(passages?.month ?? 0), label: '' },
            { eyebrow: 'PROMEDIO', value: usdText(averageFareUsd), label: '' },
          ]}
        />
      </Card>
      <Calendar finance={finance} onPress={onLiquidations} />
    </>
  );
}

interface CardProps {
  finance: FinanceReport;
  onPress: () => void;
}

function Balance({ finance }: Pick<CardProps, 'finance'>) {
  const { styles, colors } = useThemed(sheet);
  const { availableForLiquidationUsd: available, exchangeRate } = finance;
  const position = finance.walletPositionUsd ?? available;
  const bolivars = exchangeRate ? finance.availableForLiquidationVes : null;
  return (
    <View style={styles.hero}>
      <View style={styles.line}>
        <Text style={styles.heroEyebrow}>
          {position < 0 ? 'DEUDA CON KELTO' : 'SALDO CONTABLE'}
        </Text>
        <Icon name="wallet" size={20} color={colors.brandLime} />
      </View>
      <Text
        numberOfLines={1}
        adjustsFontSizeToFit
        maxFontSizeMultiplier={1.3}
        style={styles.heroAmount}
      >
        {financeUsdText(position)}
      </Text>
      <Text style={styles.heroText}>Disponible para liquidar: {financeUsdText(available)}</Text>
      {bolivars != null && (
        <Text style={styles.heroNote}>Bs. {venezuelanNumber(bolivars, 2)} · referencial</Text>
      )}
      <Figures
        onNavy
        style={styles.heroFigures}
        figures={[
          { value: usdText(finance.pendingLiquidationUsd), label: 'En proceso' },
          { value: financeUsdText(finance.totalPaidUsd), label: 'Pagado histórico' },
        ]}
      />
      <View style={styles.heroRate}>
        <Icon name="swap-horizontal" size={15} color={colors.brandLime} />
        <Text style={styles.heroNote}>{rateText(exchangeRate)}</Text>
      </View>
    </View>
  );
}

function DebtLimit({ finance, onPress }: CardProps) {
  const { styles, colors } = useThemed(sheet);
  const policy = finance.financialPolicy;
  if (!policy) return null;
  const nextLimit = finance.commission?.nextTier?.debtLimitUsd;
  return (
    <Press onPress={onPress}>
      <Card style={styles.card}>
        <View style={styles.line}>
          <Text style={[styles.title, styles.words]}>Límite de deuda</Text>
          <Text style={styles.title}>{financeUsdText(policy.limitUsd)}</Text>
          <Icon name="chevron-forward" size={16} color={colors.muted} />
        </View>
        <View style={styles.line}>
          <Text style={styles.note}>Deuda actual {financeUsdText(debtOf(finance))}</Text>
          <Text style={styles.note}>Margen {financeUsdText(policy.remainingCreditUsd)}</Text>
        </View>
        <Bar
          filled={-Number(policy.projectedBalanceUsd) / Math.max(1, Number(policy.limitUsd) || 0)}
          color={policy.warning ? colors.warning : colors.blue}
        />
        <Text style={styles.text}>
          Comisiones comprometidas: {financeUsdText(policy.committedCommissionUsd)}
          {!!nextLimit && ` · Próximo límite: ${financeUsdText(nextLimit)}`}
        </Text>
      </Card>
    </Press>
  );
}

function PolicyWarning({ finance }: Pick<CardProps, 'finance'>) {
  const { styles, colors } = useThemed(sheet);
  const policy = finance.financialPolicy;
  if (!policy?.warning) return null;
  const title = policy.suspended
    ? 'Operación suspendida por deuda'
    : policy.receivingBlocked
      ? 'Sin margen para nuevas solicitudes'
      : 'Atención: límite de deuda cercano';
  return (
    <View style={styles.warning}>
      <Icon name="warning-outline" size={20} color={colors.warning} />
      <View style={styles.words}>
        <Text style={styles.title}>{title}</Text>
        <Text style={styles.text}>
          Límite {financeUsdText(policy.limitUsd)} · Comprometido{' '}
          {financeUsdText(policy.committedCommissionUsd)} · Margen{' '}
          {financeUsdText(policy.remainingCreditUsd)}. Los viajes en curso pueden terminar
          normalmente.
        </Text>
      </View>
    </View>
  );
}

function DebtBox({ finance }: Pick<CardProps, 'finance'>) {
  const { styles, colors } = useThemed(sheet);
  const debt = debtOf(finance);
  if (debt === 0) return null;
  const bolivars = Number(finance.amountDueToKeltoVes) || 0;
  return (
    <Card style={styles.card}>
      <View style={styles.line}>
        <Text style={styles.eyebrow}>CUENTA CON KELTO</Text>
        <Icon name="swap-horizontal" size={18} color={colors.blueText} />
      </View>
      <Text style={styles.title}>Debes compensar {usdText(debt)}</Text>
      <Text style={styles.text}>
        Proviene de viajes cobrados directamente. Se descuenta automáticamente de próximas ganancias
        gestionadas por Kelto{bolivars > 0 && ` · Bs. ${bolivarsText(bolivars)}`}.
      </Text>
    </Card>
  );
}

function Calendar({ finance, onPress }: CardProps) {
  const { styles, colors } = useThemed(sheet);
  const current = currentLiquidation(finance);
  return (
    <Press onPress={onPress}>
      <Card style={styles.calendar}>
        <Icon name="calendar-outline" size={22} color={colors.blueText} />
        <View style={styles.words}>
          <Text style={styles.eyebrow}>CALENDARIO DE LIQUIDACIONES</Text>
          <Text style={styles.title}>{payoutDays(finance)}</Text>
          <Text style={styles.text}>
            {current
              ? `${withdrawalLabel(current.status)} · ${usdText(current.amountUsd)}`
              : officeHours(finance)}
          </Text>
        </View>
        <Icon name="chevron-forward" size={18} color={colors.muted} />
      </Card>
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  hero: {
    gap: 4,
    padding: 18,
    borderRadius: 20,
    borderWidth: 1,
    borderColor: 'rgba(133,184,255,.28)',
    backgroundColor: c.brandNavy,
    __keltoFixedColors: true,
  },
  heroEyebrow: { ...texts.eyebrow, color: '#BFD0E4', __keltoFixedColors: true },
  heroAmount: { fontFamily: fonts.black, fontSize: 38, lineHeight: 46, color: c.white },
  heroText: { ...texts.strong, color: c.white },
  heroNote: { ...texts.note, color: '#BFD0E4', __keltoFixedColors: true },
  heroFigures: { marginTop: 12 },
  heroRate: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    marginTop: 10,
  },
  card: { gap: 8 },
  line: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 8 },
  words: { flex: 1, minWidth: 0, gap: 2 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  title: { ...texts.strong, flexShrink: 1, color: c.text },
  text: { ...texts.note, lineHeight: 17, color: c.muted },
  note: { ...texts.label, color: c.muted },
  warning: {
    flexDirection: 'row',
    gap: 10,
    padding: 14,
    borderRadius: 16,
    backgroundColor: c.warningSoft,
  },
  calendar: { flexDirection: 'row', alignItems: 'center', gap: 12 },
}));
