import { Text, View } from 'react-native';

import { isWaiting } from '@/core/data/useScreenQuery';
import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { displayedNumber } from '@/core/tools/rows';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';
import type { AccessWalletSummary } from '@/domain/money';
import { ErrorState } from '@/passenger/kit/ErrorState';
import { InlineNotice } from '@/passenger/kit/pageKit';

import { bolivars, money } from './money';
import { AccessWalletStrip } from './recharge/AccessWalletStrip';
import type { useAccessWallet } from './useAccessWallet';

/** The passenger's balance, a fare that awaits their answer, and the money held for rides. */
export function Balance({ summary }: { summary: ReturnType<typeof useAccessWallet> }) {
  const { styles, colors } = useThemed(sheet);
  const { data, isError, refetch } = summary;
  if (!data?.wallet) {
    if (isError || (!data && !isWaiting(summary))) {
      return (
        <ErrorState
          message="No pudimos consultar tu saldo. Inténtalo nuevamente."
          onRetry={() => void refetch()}
        />
      );
    }
    return (
      <View {...ANNOUNCED_NEWS} style={[styles.hero, styles.loading]}>
        <Spinner color={colors.lime} />
        <Text style={styles.line}>Consultando tu saldo…</Text>
      </View>
    );
  }
  const { heldTripUsd, refundedLast30Usd } = data.wallet;
  const { count, amountUsd } = data.pendingFare ?? {};
  return (
    <>
      <Hero wallet={data.wallet} />
      {isError && (
        <InlineNotice
          tone="warning"
          icon="cloud-offline-outline"
          text="No se pudo actualizar. Se muestra el último saldo consultado."
        />
      )}
      <AccessWalletStrip />
      {isAbove0(count) && (
        <InlineNotice
          tone="warning"
          icon="time-outline"
          text={`Cobro pendiente de confirmación por ${money(amountUsd)}.`}
        />
      )}
      {(isAbove0(heldTripUsd) || isAbove0(refundedLast30Usd)) && (
        <View style={styles.figures}>
          <Figure label="En viajes activos" value={heldTripUsd} />
          <Figure label="Devuelto · 30 días" value={refundedLast30Usd} />
        </View>
      )}
    </>
  );
}

const isAbove0 = (value: unknown) => (displayedNumber(value) ?? 0) > 0;

function Hero({ wallet }: { wallet: AccessWalletSummary['wallet'] }) {
  const { styles, colors } = useThemed(sheet);
  const hasRate = isAbove0(wallet.exchangeRate);
  return (
    <View style={styles.hero}>
      <View style={styles.row}>
        <Icon name="wallet-outline" size={18} color={colors.lime} />
        <Text style={styles.label}>Saldo disponible</Text>
      </View>
      <Text numberOfLines={1} adjustsFontSizeToFit style={styles.balance}>
        {money(wallet.balanceUsd)}
      </Text>
      <Text style={styles.line}>
        {hasRate ? `≈ ${bolivars(wallet.balanceBs)}` : 'Equivalencia en bolívares no disponible'}
      </Text>
      {isAbove0(wallet.reservedRideUsd) && (
        <View style={styles.reserved}>
          <Text style={styles.line}>Reservado para abordar: {money(wallet.reservedRideUsd)}</Text>
          <Text style={styles.line}>
            Total incluido lo reservado: {money(wallet.totalWithReservedUsd)}
          </Text>
        </View>
      )}
      <View style={[styles.row, styles.rate]}>
        <Icon name="swap-horizontal" size={17} color={colors.lime} />
        <Text style={styles.line}>
          {hasRate ? `BCV · ${bolivars(wallet.exchangeRate)} por USD` : 'Tasa BCV no disponible'}
        </Text>
      </View>
    </View>
  );
}

function Figure({ label, value }: { label: string; value: unknown }) {
  const { styles } = useThemed(sheet);
  return (
    <View style={styles.figure}>
      <Text style={styles.figureLabel}>{label}</Text>
      <Text style={styles.figureValue}>{money(value ?? 0)}</Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  // Dark in both themes.
  hero: {
    __keltoFixedColors: true,
    gap: 4,
    padding: 18,
    borderRadius: radius.xl,
    borderWidth: 1,
    borderColor: 'rgba(133, 184, 255, 0.28)',
    backgroundColor: c.brandNavy,
  },
  loading: { alignItems: 'center', justifyContent: 'center', gap: 12, minHeight: 168 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  label: { ...texts.label, color: c.white },
  balance: { fontFamily: fonts.black, fontSize: 40, color: c.white },
  line: { __keltoFixedColors: true, ...texts.note, flexShrink: 1, color: '#C4D3E6' },
  reserved: { gap: 2, marginTop: 5 },
  rate: {
    marginTop: 9,
    paddingTop: 11,
    borderTopWidth: 1,
    borderTopColor: 'rgba(160, 180, 205, 0.25)',
  },
  figures: { flexDirection: 'row', gap: 10 },
  figure: {
    ...bordered(c),
    flex: 1,
    gap: 2,
    padding: 13,
    borderRadius: radius.lg,
  },
  figureLabel: { ...texts.note, color: c.muted },
  figureValue: { ...texts.section, color: c.text },
}));
