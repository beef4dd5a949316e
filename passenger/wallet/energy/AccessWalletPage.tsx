import { Text, View } from 'react-native';

import { isWaiting } from '@/core/data/useScreenQuery';
import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { displayedNumber } from '@/core/tools/rows';
import { messageOf } from '@/core/tools/useAction';
import { bordered } from '@/core/ui/bordered';
import { Icon, type IconName } from '@/core/ui/Icon';
import { ProfilePageHeader } from '@/core/ui/ProfilePageHeader';
import { texts } from '@/core/ui/texts';
import type { AccessWalletSummary } from '@/domain/money';
import { ErrorState } from '@/passenger/kit/ErrorState';
import { LoadingState } from '@/passenger/kit/LoadingState';
import { OfflineBar } from '@/passenger/kit/OfflineBar';
import { Screen } from '@/passenger/kit/Screen';
import { SectionTitle } from '@/passenger/kit/SectionTitle';
import { StatusChip } from '@/passenger/kit/StatusChip';
import { useWordRoom } from '@/passenger/kit/useWordRoom';

import { useAccessWallet } from '../useAccessWallet';
import { EnergyBatteryBank } from './EnergyBatteryBank';
import { energyAmount, energyBatteryDescription } from './energyLevels';
import { EnergyPackages } from './EnergyPackages';
import { format } from './formats';
import { TransactionHistory } from './TransactionHistory';

/** The passenger's Energía and their money for fares. */
export function AccessWalletPage() {
  const summary = useAccessWallet();
  return (
    <Screen>
      <OfflineBar />
      <Content summary={summary} />
    </Screen>
  );
}

function Content({ summary }: { summary: ReturnType<typeof useAccessWallet> }) {
  const { styles } = useThemed(sheet);
  const { data, isError, error, refetch } = summary;
  if (isWaiting(summary)) return <LoadingState label="Preparando tu Energía y saldo…" />;
  if (isError || !data) {
    return (
      <ErrorState
        message={messageOf(error, 'No pudimos cargar tu cuenta')}
        onRetry={() => void refetch()}
      />
    );
  }
  const rate = data.wallet?.exchangeRate;
  return (
    <>
      <ProfilePageHeader
        title="Energía y saldo"
        subtitle="Tu acceso y tus pasajes, separados y claros"
      />
      <View style={styles.page}>
        <Energy energy={data.energy} />
        <Balance wallet={data.wallet} />
        <EnergyPackages packages={data.packages} />
        <View style={styles.bonus}>
          <Icon name="gift-outline" size={24} color={styles.bonusTitle.color} />
          <View style={styles.words}>
            <Text style={styles.bonusTitle}>Tu recarga de saldo también suma Energía</Text>
            <Text style={styles.text}>
              Cada recarga de saldo puede sumar un porcentaje de Energía. Ejemplo:{' '}
              {data.rechargeBonus?.example}. El saldo completo queda disponible para pasajes.
            </Text>
          </View>
        </View>
        <Rules feePercent={data.farePolicy?.passengerFeePercent} />
        <Text style={styles.rate}>
          {data.wallet?.exchangeRateLabel || `Tasa referencial: ${format(rate)} Bs/$`}
        </Text>
        <TransactionHistory />
      </View>
    </>
  );
}

function Energy({ energy }: { energy?: AccessWalletSummary['energy'] }) {
  const { styles } = useThemed(sheet);
  const amount = energyAmount(energy?.balance);
  const isBlocked = energy?.blocked === true;
  const room = useWordRoom(90);
  return (
    <View style={styles.energy}>
      <EnergyBatteryBank amount={amount} compact tone="dark" maxVisible={4} />
      <View style={[styles.words, room]}>
        <Text style={styles.energyLabel}>ENERGÍA DISPONIBLE</Text>
        <Text style={styles.energyAmount}>{amount}%</Text>
        <Text style={styles.energyText}>{energyBatteryDescription(amount)}</Text>
      </View>
      <StatusChip
        label={isBlocked ? 'Recargar' : 'Acceso listo'}
        tone={isBlocked ? 'warning' : 'green'}
      />
    </View>
  );
}

function Balance({ wallet }: { wallet?: AccessWalletSummary['wallet'] }) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View style={styles.balance}>
      <View style={styles.words}>
        <Text style={styles.text}>Saldo para pasajes</Text>
        <Text style={styles.balanceAmount}>
          ${(displayedNumber(wallet?.balanceUsd) ?? 0).toFixed(2)}
        </Text>
        <Text style={styles.text}>≈ Bs. {format(wallet?.balanceBs)}</Text>
      </View>
      <Icon name="wallet-outline" size={28} color={colors.tealDark} />
    </View>
  );
}

const Rules = ({ feePercent }: { feePercent?: number }) => (
  <View>
    <SectionTitle title="Cómo funciona" />
    <Rule
      icon="calendar-outline"
      text="Se descuenta 1% cada 24 horas, uses o no la aplicación. Abrir el mapa no genera cobros adicionales."
    />
    <Rule
      icon="battery-charging-outline"
      text="Cada 100% llena una batería. Si acumulas 180%, verás una batería completa y otra al 80%; con 200%, verás dos completas."
    />
    <Rule
      icon="shield-checkmark-outline"
      text="Perfil, ayuda, historial y recargas siguen disponibles aunque la Energía llegue a cero. Las funciones en vivo requieren Energía disponible."
    />
    <Rule
      icon="bus-outline"
      text={`Al pagar un pasaje se agrega ${feePercent ?? 0}% de servicio. El conductor recibe íntegro el valor base.`}
    />
  </View>
);

function Rule({ icon, text }: { icon: IconName; text: string }) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View style={styles.rule}>
      <Icon name={icon} size={20} color={colors.tealDark} />
      <Text style={[styles.text, styles.words]}>{text}</Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  page: { gap: 12 },
  words: { flex: 1, minWidth: 0, gap: 1 },
  text: { ...texts.note, lineHeight: 18, color: c.muted },
  // Dark in both themes.
  energy: {
    __keltoFixedColors: true,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: 14,
    padding: 16,
    borderRadius: radius.xl,
    borderWidth: 1,
    borderColor: 'rgba(133, 184, 255, 0.28)',
    backgroundColor: c.brandNavy,
  },
  energyLabel: { ...texts.eyebrow, color: c.lime },
  energyAmount: { fontFamily: fonts.black, fontSize: 32, color: c.white },
  energyText: { __keltoFixedColors: true, ...texts.note, color: '#C4D3E6' },
  balance: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 16,
    borderRadius: radius.lg,
  },
  balanceAmount: { fontFamily: fonts.black, fontSize: 26, color: c.text },
  bonus: {
    flexDirection: 'row',
    gap: 12,
    padding: 14,
    borderRadius: radius.lg,
    backgroundColor: c.sky,
  },
  bonusTitle: { ...texts.strong, color: c.text },
  rule: { flexDirection: 'row', gap: 11, paddingVertical: 7 },
  rate: { ...texts.note, textAlign: 'center', color: c.muted },
}));
