import { useState } from 'react';
import { Text, View } from 'react-native';

import { read } from '@/core/api/read';
import { passengerKeys } from '@/core/data/keys';
import { isWaiting, useScreenQuery } from '@/core/data/useScreenQuery';
import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { objectRows } from '@/core/tools/rows';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import type { WalletMovement } from '@/domain/money';
import { HorizontalPills } from '@/passenger/kit/pageKit';

import { type MovementPage, movementKey } from '../useWallet';
import { TransactionRow } from './TransactionRow';

const TYPES = [
  { key: 'ALL', label: 'Todos' },
  { key: 'DEPOSIT', label: 'Depósitos' },
  { key: 'FARE', label: 'Pasajes' },
];
const STATUSES = [
  { key: 'ALL', label: 'Todos' },
  { key: 'COMPLETED', label: 'Completados' },
  { key: 'PENDING', label: 'Pendientes' },
];
const PERIODS = [
  { key: '7', label: '7 días' },
  { key: '30', label: '30 días' },
  { key: '90', label: '90 días' },
  { key: '365', label: '1 año' },
];
const ORDERS = [
  { key: 'NEWEST', label: 'Recientes' },
  { key: 'OLDEST', label: 'Antiguos' },
  { key: 'AMOUNT_DESC', label: 'Mayor monto' },
  { key: 'AMOUNT_ASC', label: 'Menor monto' },
];

const MEANT: Record<string, string[]> = {
  COMPLETED: ['PAID', 'CONFIRMED'],
  PENDING: ['PENDING', 'REVIEW'],
};
const MOST = 50;

/** The latest movements. The status is filtered here, and everything else by the service. */
export function TransactionHistory() {
  const { styles, colors } = useThemed(sheet);
  const [shown, setShown] = useState({ type: 'ALL', status: 'ALL', days: '30', sort: 'NEWEST' });
  const [hasFilters, setHasFilters] = useState(false);
  const { type, status, days, sort } = shown;
  const change = (name: keyof typeof shown) => (key: string) => setShown({ ...shown, [name]: key });

  const query = useScreenQuery({
    queryKey: [...passengerKeys.transactions, type, days, sort],
    queryFn: () =>
      read<MovementPage | null>(
        `/client/transactions?type=${type}&days=${days}&sort=${sort}&limit=${MOST}`,
      ),
  });
  const meant = MEANT[status];
  const rows = objectRows<WalletMovement>(query.data?.items).filter(
    (movement) => !meant || meant.includes(movement.status),
  );
  return (
    <View style={styles.history}>
      <View style={styles.head}>
        <View style={styles.words}>
          <Text accessibilityRole="header" style={styles.title}>
            Historial
          </Text>
          <Text style={styles.note}>
            {query.data?.pagination?.total ?? 0} movimientos encontrados
          </Text>
        </View>
        <Press
          aria-expanded={hasFilters}
          onPress={() => setHasFilters(!hasFilters)}
          style={[styles.filter, hasFilters && styles.open]}
        >
          <Icon name="options-outline" size={18} color={hasFilters ? colors.white : colors.text} />
          <Text style={[styles.filterText, hasFilters && styles.openText]}>Filtrar</Text>
        </Press>
      </View>
      <HorizontalPills items={TYPES} value={type} onChange={change('type')} />
      {hasFilters && (
        <View style={styles.panel}>
          <Text style={styles.label}>Estado</Text>
          <HorizontalPills items={STATUSES} value={status} onChange={change('status')} />
          <Text style={styles.label}>Periodo</Text>
          <HorizontalPills items={PERIODS} value={days} onChange={change('days')} />
          <Text style={styles.label}>Ordenar</Text>
          <HorizontalPills items={ORDERS} value={sort} onChange={change('sort')} />
        </View>
      )}
      {isWaiting(query) && <Text style={styles.note}>Cargando movimientos…</Text>}
      {!isWaiting(query) && !query.isSuccess && (
        <Press onPress={() => void query.refetch()} style={styles.retry}>
          <Icon name="refresh" size={20} color={colors.warning} />
          <Text style={[styles.label, styles.words]}>
            No pudimos cargar el historial. Toca para reintentar.
          </Text>
        </Press>
      )}
      {query.isSuccess &&
        (rows.length > 0 ? (
          rows.map((movement) => <TransactionRow key={movementKey(movement)} item={movement} />)
        ) : (
          <View style={styles.empty}>
            <Icon name="receipt-outline" size={28} color={colors.muted} />
            <Text style={styles.label}>Sin movimientos en este filtro</Text>
            <Text style={styles.note}>Cuando recargues o pagues un pasaje aparecerá aquí.</Text>
          </View>
        ))}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  history: { gap: 10, marginTop: 10 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1, minWidth: 0 },
  title: { ...texts.section, fontSize: 17, color: c.text },
  note: { ...texts.note, color: c.muted },
  label: { ...texts.label, color: c.text },
  filter: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 7,
    minHeight: 44,
    paddingHorizontal: 14,
    borderRadius: radius.md,
  },
  open: { borderColor: c.blue, backgroundColor: c.brandNavy },
  filterText: { ...texts.label, color: c.text },
  openText: { color: c.white },
  panel: { gap: 9, padding: 13, borderRadius: radius.lg, backgroundColor: c.surfaceAlt },
  retry: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    padding: 14,
    borderRadius: radius.lg,
    backgroundColor: c.warningSoft,
  },
  empty: { alignItems: 'center', gap: 5, paddingVertical: 24 },
}));
