import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Card } from '@/core/ui/Card';
import { Icon, type IconName } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';
import { Figures } from '@/driver/home/kit/Figures';
import { SectionHead } from '@/driver/home/kit/SectionHead';
import { bolivarsText, financeDateText, financeUsdText, usdText } from '@/driver/kit/formats';
import { NothingYet } from '@/driver/kit/NothingYet';

import type { FinanceReport, Liquidation } from './finance';
import {
  currentLiquidation,
  officeHours,
  payoutDays,
  withdrawalLabel,
  withdrawalTone,
} from './liquidations';

export function LiquidationsTab({ finance }: { finance: FinanceReport }) {
  const { styles, colors } = useThemed(sheet);
  const current = currentLiquidation(finance);
  const all = finance.liquidations ?? [];
  return (
    <>
      <Card style={styles.calendar}>
        <Icon name="calendar-outline" size={22} color={colors.blueText} />
        <View style={styles.words}>
          <Text style={styles.eyebrow}>CALENDARIO</Text>
          <Text style={styles.title}>{payoutDays(finance)}</Text>
          <Text style={styles.note}>{officeHours(finance)}</Text>
        </View>
      </Card>
      <Card>
        <Figures
          figures={[
            { value: financeUsdText(finance.availableForLiquidationUsd), label: 'Disponible' },
            { value: financeUsdText(finance.pendingLiquidationUsd), label: 'En proceso' },
            { value: financeUsdText(finance.totalPaidUsd), label: 'Pagado' },
          ]}
        />
      </Card>
      <Text style={styles.note}>
        Pago Móvil · No necesitas solicitar retiros. Los pagos se registran cuando administración
        confirma la transferencia.
      </Text>
      {current && <Current liquidation={current} />}
      <SectionHead eyebrow="HISTORIAL" title="Liquidaciones" side={`${all.length} registros`} />
      <Card style={styles.list}>
        {all.length === 0 && (
          <NothingYet
            icon="receipt-outline"
            title="Sin liquidaciones anteriores"
            text="Cuando administración procese una, aparecerá aquí."
          />
        )}
        {all.map((liquidation, index) => (
          <Row key={liquidation.id ?? index} liquidation={liquidation} isFirst={index === 0} />
        ))}
      </Card>
    </>
  );
}

const amounts = ({ amountUsd, amountVes }: Liquidation) =>
  `${usdText(amountUsd)} · Bs. ${bolivarsText(amountVes)}`;

function Current({ liquidation }: { liquidation: Liquidation }) {
  const { styles, colors } = useThemed(sheet);
  const tone = withdrawalTone(liquidation.status, colors);
  return (
    <Card accessible style={styles.current}>
      <View style={[styles.dot, { backgroundColor: tone }]} />
      <View style={styles.words}>
        <Text maxFontSizeMultiplier={1.3} style={styles.eyebrow}>
          LIQUIDACIÓN ACTUAL
        </Text>
        <Text style={styles.title}>{amounts(liquidation)}</Text>
      </View>
      <Text style={styles.status}>{withdrawalLabel(liquidation.status)}</Text>
    </Card>
  );
}

const ICONS: Record<string, IconName> = {
  PAID: 'checkmark-circle-outline',
  REJECTED: 'close-circle-outline',
};

function Row({ liquidation, isFirst }: { liquidation: Liquidation; isFirst: boolean }) {
  const { styles, colors } = useThemed(sheet);
  const { status, paidAt, createdAt, paymentReference, rejectionReason } = liquidation;
  const tone = withdrawalTone(status, colors);
  return (
    <View accessible style={[styles.row, !isFirst && styles.parted]}>
      <View style={[styles.tile, { backgroundColor: `${tone}14` }]}>
        <Icon name={ICONS[String(status)] ?? 'time-outline'} size={20} color={tone} />
      </View>
      <View style={styles.words}>
        <Text style={styles.title}>{amounts(liquidation)}</Text>
        <Text style={styles.note}>{financeDateText(paidAt ?? createdAt)}</Text>
        {!!paymentReference && (
          <Text selectable style={styles.note}>
            Ref. {paymentReference}
          </Text>
        )}
        {!!rejectionReason && <Text style={styles.note}>{rejectionReason}</Text>}
      </View>
      <Text style={[styles.status, { color: tone }]}>{withdrawalLabel(status)}</Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  calendar: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1, minWidth: 0, gap: 2 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  title: { ...texts.strong, color: c.text },
  note: { ...texts.note, lineHeight: 17, color: c.muted },
  current: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  dot: { width: 11, height: 11, borderRadius: 6 },
  status: { ...texts.label, color: c.text },
  list: { paddingVertical: 4 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 11, paddingVertical: 12 },
  parted: { borderTopWidth: 1, borderTopColor: c.line },
  tile: {
    width: 38,
    height: 38,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
  },
}));
