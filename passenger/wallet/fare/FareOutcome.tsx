import { useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { fonts } from '@/core/theme/passengerTheme';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';
import { clockTime, venezuelaClock } from '@/domain/venezuelaTime';
import { useFavoriteUnits } from '@/passenger/kit/useFavoriteUnits';

import { chargeBolivars, formatChargeUsd, joined } from './fareCharge';
import type { FareResult } from './useFareCharge';

interface Look {
  color: string;
  icon: IconName;
  title: string;
  text: string;
}

const LOOKS: Record<FareResult['kind'], Look> = {
  SUCCESS: {
    color: '#119B69',
    icon: 'checkmark',
    title: 'PAGO EXITOSO',
    text: 'Tu pasaje fue pagado y el conductor ya recibió la confirmación.',
  },
  REJECTED: {
    color: '#B8323C',
    icon: 'close',
    title: 'PAGO RECHAZADO',
    text: 'No autorizaste este cobro. No se descontó saldo de tu cuenta.',
  },
  EXPIRED: {
    color: '#B87416',
    icon: 'time-outline',
    title: 'SOLICITUD VENCIDA',
    text: 'El tiempo para confirmar terminó. Solicita al conductor que escanee nuevamente.',
  },
  FAILED: {
    color: '#8F2F3A',
    icon: 'close',
    title: 'PAGO NO PROCESADO',
    text: 'No se realizó ningún descuento. Puedes intentarlo nuevamente.',
  },
  UNCLEAR: {
    color: '#B87416',
    icon: 'help',
    title: 'PAGO SIN CONFIRMAR',
    text: 'Revisa tu saldo antes de pagar de otra forma.',
  },
};

/** The result of a charge, large enough to be seen from the driver's seat. */
export function FareOutcome({ result, onClose }: { result: FareResult; onClose: () => void }) {
  const { kind, charge, message } = result;
  const { top, bottom } = useSafeAreaInsets();
  const [time] = useState(() => clockTime(venezuelaClock(Date.now())));
  const { color, icon, title, text } = LOOKS[kind];
  const hasOwnText = kind === 'FAILED' || kind === 'UNCLEAR';
  const isPaid = kind === 'SUCCESS';
  return (
    <View
      style={[
        styles.page,
        { paddingTop: 18 + top, paddingBottom: 18 + bottom, backgroundColor: color },
      ]}
    >
      <ScrollView style={styles.scroll} contentContainerStyle={styles.content}>
        <View style={styles.mark}>
          <Icon name={icon} size={58} color={color} />
        </View>
        <Text accessibilityRole="header" maxFontSizeMultiplier={1.5} style={styles.title}>
          {title}
        </Text>
        <View {...ANNOUNCED_NEWS} style={styles.shade}>
          <Text style={styles.text}>{(hasOwnText && message) || text}</Text>
        </View>
        <View style={[styles.shade, styles.details]}>
          <Text style={styles.amount}>
            {isPaid ? chargeBolivars(charge.totalAmountVes) : charge.fare?.label || 'Pasaje'}
          </Text>
          {isPaid && <Text style={styles.detail}>≈ ${formatChargeUsd(charge)}</Text>}
          <View style={styles.rule} />
          <Text style={styles.detail}>{charge.route?.name || 'Trayecto Kelto'}</Text>
          <Text style={styles.detail}>
            {joined(charge.unit?.code, charge.unit?.plate, charge.driverName)}
          </Text>
          <Text style={styles.detail}>{time}</Text>
        </View>
        {isPaid && !!charge.unit?.id && <FavoriteUnit unitId={charge.unit.id} />}
      </ScrollView>
      <Press onPress={onClose} style={styles.button}>
        <Text style={styles.buttonText}>{isPaid ? 'Continuar' : 'Volver a Kelto'}</Text>
      </Press>
    </View>
  );
}

function FavoriteUnit({ unitId }: { unitId: string }) {
  const { isFavorite, toggle } = useFavoriteUnits();
  const active = isFavorite(unitId);
  const isSaving = toggle.isPending && toggle.variables.unitId === unitId;
  const label = active ? 'Unidad favorita' : 'Guardar esta unidad';
  return (
    <Press
      disabled={isSaving}
      aria-selected={active}
      onPress={() => toggle.mutate({ unitId, active })}
      style={styles.favorite}
    >
      {isSaving ? (
        <Spinner size="small" color="#FFFFFF" />
      ) : (
        <Icon name={active ? 'heart' : 'heart-outline'} size={19} color="#FFFFFF" />
      )}
      <Text style={styles.favoriteText}>{isSaving ? 'Guardando…' : label}</Text>
    </Press>
  );
}

const SHADE = 'rgba(3, 22, 36, 0.34)';

// The colours show the result, and are the same in both themes.
const styles = StyleSheet.create({
  page: { flex: 1, gap: 14, paddingHorizontal: 22 },
  scroll: { flex: 1 },
  content: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: 12 },
  mark: {
    width: 96,
    height: 96,
    borderRadius: 48,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: '#FFFFFF',
  },
  // White is hard to read on some of the colours.
  shade: {
    alignSelf: 'center',
    width: '100%',
    maxWidth: 380,
    padding: 14,
    borderRadius: 16,
    backgroundColor: SHADE,
  },
  title: { fontFamily: fonts.black, fontSize: 27, textAlign: 'center', color: '#FFFFFF' },
  text: {
    ...texts.body,
    fontSize: 15,
    lineHeight: 21,
    textAlign: 'center',
    color: '#FFFFFF',
  },
  details: { alignItems: 'center', gap: 4 },
  amount: { fontFamily: fonts.black, fontSize: 24, color: '#FFFFFF' },
  rule: { width: 46, height: 2, marginVertical: 7, backgroundColor: 'rgba(255,255,255,0.5)' },
  detail: { ...texts.label, textAlign: 'center', color: '#FFFFFF' },
  favorite: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 46,
    paddingHorizontal: 18,
    borderRadius: 23,
    backgroundColor: SHADE,
  },
  favoriteText: { ...texts.strong, color: '#FFFFFF' },
  button: {
    alignSelf: 'center',
    alignItems: 'center',
    justifyContent: 'center',
    width: '100%',
    maxWidth: 480,
    minHeight: 56,
    borderRadius: 16,
    backgroundColor: '#FFFFFF',
  },
  buttonText: { ...texts.strong, fontSize: 16, color: '#071E46' },
});
