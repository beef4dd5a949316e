import { useRouter } from 'expo-router';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { objectRows } from '@/core/tools/rows';
import { bordered } from '@/core/ui/bordered';
import { Button } from '@/core/ui/Button';
import { texts } from '@/core/ui/texts';
import type { QuoteOption } from '@/domain/rides';
import { venezuelaTime } from '@/domain/venezuelaTime';
import { TextLink } from '@/passenger/kit/TextLink';
import { surchargeText } from '@/passenger/ride/plan/wizard/texts';

import { centsText, type Preview, priceText } from '../records';
import type { Wizard } from '../useWizard';
import { countOf, pickupModeOf } from '../wishes';

/** What each ride costs, and whether the balance covers all of them. */
export function QuoteCard({ wizard, quote }: { wizard: Wizard; quote: Preview }) {
  const { styles } = useThemed(sheet);
  const router = useRouter();
  const { wishes, balance, busy, hasEnough } = wizard;
  const total = wizard.total ?? 0;
  const owed = wizard.owed ?? 0;
  const { fare } = quote;
  const count = countOf(wishes);
  const surcharge = surchargeText(quote, `incluida${count > 1 ? ' solo en el primer viaje' : ''}`);
  const extras =
    fare?.breakdownKnown === false
      ? ` · Desvíos ${priceText(fare.directExtraUsd)}`
      : ` · Recogida ${priceText(fare?.pickupExtraUsd)} · Bajada ${priceText(fare?.dropoffExtraUsd)}`;
  const isWalking = pickupModeOf(wishes) === 'WALK_TO_PICKUP';
  const arrival = objectRows<QuoteOption>(quote.destinationOptions).find(
    ({ mode }) => mode === wishes.arrivalMode,
  );
  const expiresAt = quote.quote?.expiresAt;
  return (
    <View style={styles.card}>
      <View style={styles.between}>
        <View style={styles.fill}>
          <Text style={styles.eyebrow}>TU PRECIO POR VIAJE</Text>
          <Text style={styles.note}>USD · Saldo KELTO</Text>
        </View>
        <Text style={styles.price}>{priceText(fare?.totalUsd)}</Text>
      </View>
      {wishes.frequency !== 'ONCE' && (
        <Text style={styles.strong}>
          {count} viajes · Total de la serie {centsText(total)} USD
        </Text>
      )}
      {owed < total && <Text style={styles.strong}>{giftText(count, wizard.freeRides)}</Text>}
      {!!surcharge && <Text style={styles.note}>{surcharge}</Text>}
      <Text style={styles.note}>
        Trayecto {priceText(fare?.corridorUsd)}
        {extras}
      </Text>
      {isWalking && (
        <Text style={styles.note}>
          Caminata estimada: {quote.pickupWalkMeters ?? '—'} m · {quote.pickupWalkMinutes ?? '—'}{' '}
          min. Confirma el punto al activar.
        </Text>
      )}
      {!!arrival?.walkDurationMinutes && (
        <Text style={styles.note}>
          Al bajar caminas {arrival.walkDistanceMeters} m · {arrival.walkDurationMinutes} min hasta
          tu destino.
        </Text>
      )}
      {!!expiresAt && (
        <Text style={styles.note}>Cotización válida hasta {venezuelaTime(expiresAt)}</Text>
      )}
      <View style={[styles.between, styles.balance, hasEnough && styles.enough]}>
        <View style={styles.fill}>
          <Text style={styles.strong}>Saldo disponible</Text>
          <Text style={styles.note}>
            {balance === null
              ? 'No verificado'
              : hasEnough
                ? 'Suficiente para reservar'
                : `Faltan ${centsText(owed - balance)}`}
          </Text>
        </View>
        <Text style={styles.amount}>{balance === null ? '—' : centsText(balance)}</Text>
      </View>
      {!hasEnough && (
        <TextLink
          icon="wallet-outline"
          label="Ir a saldo / Recargar"
          disabled={busy}
          onPress={() => router.navigate('/passenger/(tabs)/wallet')}
        />
      )}
      {balance === null && (
        <Button
          kind="quiet"
          icon="refresh"
          label="Actualizar saldo"
          disabled={busy}
          onPress={wizard.checkBalance}
        />
      )}
      <Text style={styles.note}>
        No se descuenta al reservar. Se retiene el importe de cada viaje al activarlo y se liquida
        al completarse. Mantén saldo disponible.
      </Text>
      <Button
        kind="quiet"
        icon="calculator-outline"
        label="Calcular nuevamente"
        disabled={busy}
        onPress={wizard.calculate}
      />
    </View>
  );
}

function giftText(count: number, freeRides: number): string {
  if (count === 1) return 'Kelto paga este viaje: es tu viaje gratis.';
  if (freeRides === 1) return 'Kelto paga el primero: es tu viaje gratis.';
  return `Kelto paga los primeros ${Math.min(count, freeRides)}: son tus viajes gratis.`;
}

const sheet = createThemedStyleSheet((c) => ({
  card: {
    ...bordered(c),
    gap: 7,
    padding: 13,
    borderRadius: 14,
  },
  fill: { flex: 1, minWidth: 0 },
  between: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  price: { fontFamily: fonts.black, fontSize: 26, color: c.text },
  strong: { ...texts.label, color: c.text },
  note: { ...texts.note, lineHeight: 17, color: c.muted },
  balance: { padding: 10, borderRadius: 11, backgroundColor: c.warningSoft },
  enough: { backgroundColor: c.successSoft },
  amount: { fontFamily: fonts.black, fontSize: 16, color: c.text },
}));
