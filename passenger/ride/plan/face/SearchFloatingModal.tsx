import { ScrollView, Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { SafeDialogModal } from '@/core/ui/SafeDialogModal';
import { Spinner } from '@/core/ui/Spinner';
import type { PickupMode } from '@/domain/rides';
import type { PaymentMethod } from '@/domain/tripPayment';
import { useCoversTabs } from '@/passenger/kit/tabsRest';

import { minutesAndSeconds } from '../../live/figures';
import { FREE_RIDE_COPY, searchPaymentCopy } from '../../payment/paymentTexts';

interface Props {
  visible: boolean;
  /** Whether the request goes to one chosen vehicle. */
  directed: boolean;
  origin: string;
  destination: string;
  pickupMode: PickupMode;
  pickupWalkMinutes: number;
  paymentMethod: PaymentMethod | null;
  /** Whether Kelto pays for the ride. */
  isFree: boolean;
  onCancel: () => void;
  serverDemo?: boolean;
  /** Whether a trial run is presented as if it were real. */
  presentation?: boolean;
  remainingSeconds?: number | null;
}

/** Covers the screen from the request until the live view can show the ride. */
export function SearchFloatingModal(props: Props) {
  const { directed, serverDemo = false, presentation = false, remainingSeconds = null } = props;
  const { styles, colors } = useThemed(sheet);
  useCoversTabs(props.visible);
  if (!props.visible) return null;
  const isPlainDemo = serverDemo && !presentation;
  const eyebrow = directed ? 'SOLICITUD DIRECTA' : 'BUSCANDO TU KELTO';
  const title = directed ? 'Esperando al conductor seleccionado' : 'Encontrando el mejor conductor';
  const walk = props.pickupWalkMinutes ? ` · ${props.pickupWalkMinutes} min a pie` : '';
  const demoNote = presentation
    ? 'No se realizará ningún cobro'
    : 'DEMO · No se realizará ningún cobro';
  const paymentText = props.isFree ? FREE_RIDE_COPY : searchPaymentCopy(props.paymentMethod);
  return (
    <SafeDialogModal
      visible
      animationType="fade"
      aria-label={title}
      onRequestClose={props.onCancel}
    >
      <View accessibilityViewIsModal style={styles.page}>
        <ScrollView
          showsVerticalScrollIndicator={false}
          style={styles.scroll}
          contentContainerStyle={styles.content}
        >
          <View style={styles.row}>
            <View style={styles.tile}>
              <Icon name="car-sport" size={24} color={colors.onLime} />
            </View>
            <View style={styles.words}>
              <Text style={styles.eyebrow}>{isPlainDemo ? 'SOLICITUD DE PRUEBA' : eyebrow}</Text>
              <Text accessibilityRole="header" maxFontSizeMultiplier={1.3} style={styles.title}>
                {title}
              </Text>
            </View>
            <View style={styles.live}>
              <Text style={styles.liveWord}>● EN VIVO</Text>
              {remainingSeconds !== null && (
                <Text style={styles.time}>{minutesAndSeconds(remainingSeconds)}</Text>
              )}
            </View>
          </View>
          {isPlainDemo && (
            <Text style={styles.text}>Simulación · Sin cobros ni conductor real</Text>
          )}
          <View style={styles.card}>
            <Stop
              name="RECOGIDA"
              place={
                props.pickupMode === 'WALK_TO_PICKUP' ? `Punto del trayecto${walk}` : props.origin
              }
            />
            <Stop name="DESTINO" place={props.destination} />
          </View>
          <View style={styles.middle}>
            <Spinner color={colors.blueText} />
            <Text style={styles.text}>Cargando ubicación del viaje…</Text>
          </View>
          <View style={[styles.row, styles.card]}>
            <Icon name="wallet-outline" size={19} color={colors.blueText} />
            <Text style={[styles.text, styles.words]}>{serverDemo ? demoNote : paymentText}</Text>
          </View>
        </ScrollView>
        <Press
          accessibilityLabel="Cancelar búsqueda de Kelto"
          onPress={props.onCancel}
          style={styles.cancel}
        >
          <Icon name="close-circle-outline" size={19} color={colors.danger} />
          <Text style={styles.cancelWord}>
            {directed ? 'Cancelar solicitud' : 'Cancelar búsqueda'}
          </Text>
        </Press>
      </View>
    </SafeDialogModal>
  );
}

function Stop({ name, place }: { name: string; place: string }) {
  const { styles } = useThemed(sheet);
  return (
    <View>
      <Text style={styles.eyebrow}>{name}</Text>
      <Text numberOfLines={1} style={styles.stop}>
        {place}
      </Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  page: {
    flex: 1,
    gap: 10,
    width: '100%',
    maxWidth: 760,
    alignSelf: 'center',
    padding: 18,
    backgroundColor: c.background,
  },
  scroll: { flex: 1 },
  content: { flexGrow: 1, gap: 14 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 11 },
  tile: {
    width: 48,
    height: 48,
    borderRadius: 16,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.lime,
  },
  words: { flex: 1, minWidth: 0 },
  eyebrow: { fontFamily: fonts.black, fontSize: 10, letterSpacing: 1.1, color: c.muted },
  title: { fontFamily: fonts.black, fontSize: 18, lineHeight: 23, color: c.text },
  live: { alignItems: 'flex-end' },
  liveWord: { fontFamily: fonts.black, fontSize: 10, color: c.blueText },
  time: { fontFamily: fonts.black, fontSize: 17, color: c.text },
  text: { fontFamily: fonts.medium, fontSize: 13, lineHeight: 18, color: c.muted },
  card: {
    ...bordered(c),
    gap: 10,
    padding: 13,
    borderRadius: 16,
  },
  stop: { fontFamily: fonts.bold, fontSize: 14, color: c.text },
  middle: { flexGrow: 1, minHeight: 90, alignItems: 'center', justifyContent: 'center', gap: 12 },
  cancel: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    minHeight: 50,
  },
  cancelWord: { fontFamily: fonts.bold, fontSize: 14, color: c.danger },
}));
