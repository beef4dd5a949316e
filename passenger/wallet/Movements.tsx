import { Text, View } from 'react-native';

import { isWaiting } from '@/core/data/useScreenQuery';
import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { objectRows } from '@/core/tools/rows';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { IconButton } from '@/core/ui/IconButton';
import { Press } from '@/core/ui/Press';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';
import type { WalletMovement } from '@/domain/money';
import { ErrorState } from '@/passenger/kit/ErrorState';
import { SectionTitle } from '@/passenger/kit/SectionTitle';

import { MovementRow } from './MovementRow';
import { walletFilters } from './movements';
import { movementKey, type useWallet } from './useWallet';

type Wallet = ReturnType<typeof useWallet>;

/** The movements of the balance, one page at a time. */
export function Movements({ wallet }: { wallet: Wallet }) {
  const { styles } = useThemed(sheet);
  const { movements, type, selectFilter } = wallet;
  const total = movements.data?.pagination?.total;
  return (
    <View>
      <SectionTitle
        title="Movimientos"
        action={typeof total === 'number' ? String(total) : undefined}
      />
      <View style={styles.filters}>
        {walletFilters.map(({ key, label }) => (
          <Press
            key={key}
            aria-selected={key === type}
            onPress={() => selectFilter(key)}
            style={[styles.filter, key === type && styles.chosen]}
          >
            <Text style={[styles.filterText, key === type && styles.chosenText]}>{label}</Text>
          </Press>
        ))}
      </View>
      <List wallet={wallet} />
    </View>
  );
}

function List({ wallet }: { wallet: Wallet }) {
  const { styles, colors } = useThemed(sheet);
  const { movements, type, openRow, toggleRow } = wallet;
  const { data, isError, isPending, refetch } = movements;
  if (isWaiting(movements)) {
    return (
      <View {...ANNOUNCED_NEWS} style={styles.wait}>
        <Spinner size="small" color={colors.blueText} />
        <Text style={styles.note}>Consultando movimientos…</Text>
      </View>
    );
  }
  if (isPending || (isError && !data)) {
    return (
      <ErrorState message="No pudimos cargar tus movimientos." onRetry={() => void refetch()} />
    );
  }
  const rows = objectRows<WalletMovement>(data?.items);
  return (
    <>
      {isError && <Text style={styles.old}>Mostrando los últimos datos consultados.</Text>}
      {rows.length === 0 ? (
        <View style={styles.empty}>
          <Icon name="receipt-outline" size={30} color={colors.muted} />
          <Text style={styles.emptyTitle}>No hay movimientos</Text>
          <Text style={styles.emptyText}>
            {type === 'ALL'
              ? 'Aquí aparecerán tus recargas, pagos y devoluciones.'
              : 'No encontramos operaciones de este tipo en esta página.'}
          </Text>
        </View>
      ) : (
        <View style={styles.list}>
          {rows.map((movement) => {
            const key = movementKey(movement);
            return (
              <MovementRow
                key={key}
                movement={movement}
                isOpen={key === openRow}
                onToggle={() => toggleRow(key)}
              />
            );
          })}
        </View>
      )}
      <Pager wallet={wallet} />
    </>
  );
}

function Pager({ wallet }: { wallet: Wallet }) {
  const { styles } = useThemed(sheet);
  const { page, pages, changePage, movements } = wallet;
  if (page <= 1 && pages <= 1) return null;
  return (
    <View style={styles.pager}>
      <IconButton
        icon="chevron-back"
        label="Página anterior"
        disabled={page <= 1 || movements.isFetching}
        disabledOpacity={page <= 1 ? undefined : 1}
        onPress={() => changePage(page - 1)}
      />
      <Text style={styles.note}>
        Página {page} de {Math.max(page, pages)}
      </Text>
      <IconButton
        icon="chevron-forward"
        label="Página siguiente"
        disabled={page >= pages || movements.isFetching}
        disabledOpacity={page >= pages ? undefined : 1}
        onPress={() => changePage(page + 1)}
      />
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  filters: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginBottom: 12 },
  filter: {
    ...bordered(c),
    flexGrow: 1,
    // Puts the five filters in two rows: three, then two.
    minWidth: '28%',
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: 44,
    paddingHorizontal: 13,
    borderRadius: radius.pill,
  },
  chosen: { borderColor: c.blue, backgroundColor: c.brandNavy },
  filterText: { ...texts.label, color: c.text },
  chosenText: { color: c.white },
  wait: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 10,
    paddingVertical: 30,
  },
  note: { ...texts.body, color: c.muted },
  old: { ...texts.note, marginBottom: 8, color: c.muted },
  list: {
    ...bordered(c),
    overflow: 'hidden',
    borderRadius: radius.lg,
  },
  empty: { alignItems: 'center', gap: 6, paddingVertical: 30, paddingHorizontal: 20 },
  emptyTitle: { ...texts.section, color: c.text },
  emptyText: { ...texts.body, textAlign: 'center', color: c.muted },
  pager: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    marginTop: 12,
  },
}));
