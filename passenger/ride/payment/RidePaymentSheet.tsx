import { memo } from 'react';
import { ScrollView, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { serviceNow } from '@/core/api/serviceTime';
import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { useCopy } from '@/core/tools/useCopy';
import { useServiceClock } from '@/core/tools/useServiceClock';
import { ANNOUNCED_ERROR, ANNOUNCED_NEWS } from '@/core/ui/announced';
import { Button } from '@/core/ui/Button';
import { CloseButton } from '@/core/ui/CloseButton';
import { Icon } from '@/core/ui/Icon';
import { IconButton } from '@/core/ui/IconButton';
import { SheetLayer } from '@/core/ui/SheetLayer';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';

import { moneyVes } from '../money';
import { ConfirmedTransfer } from './ConfirmedTransfer';
import {
  readTransferOrder,
  type RidePaymentProps,
  shownAmountVes,
  STAGE_TEXTS,
} from './transferOrder';

interface Props extends RidePaymentProps {
  visible: boolean;
  onClose: () => void;
}

/**
 * Shows the details of a ride's mobile transfer, to copy into the bank's app. It makes no calls
 * itself.
 */
export const RidePaymentSheet = memo(function RidePaymentSheet(props: Props) {
  const { visible, completed = false, onClose } = props;
  if (!visible) return null;
  const isPaid = readTransferOrder(props.payment).stage === 'PAID';
  return (
    <SheetLayer open title="Pago Móvil" arrival="fade" onClose={onClose}>
      {isPaid ? (
        <ConfirmedTransfer
          amountVes={shownAmountVes(props)}
          completed={completed}
          onClose={onClose}
        />
      ) : (
        <OpenTransfer {...props} />
      )}
    </SheetLayer>
  );
});

const COPIED_MS = 2600;
const COPY_TEXTS = { true: 'Copiado', false: 'No se pudo copiar. Inténtalo nuevamente.' };

function OpenTransfer(props: Props) {
  const { payment, loading, error = '', onClose } = props;
  const { styles, colors } = useThemed(sheet);
  const { bottom } = useSafeAreaInsets();
  const order = readTransferOrder(payment, error, useServiceClock(1000));
  const { copied, copy } = useCopy(order.identity, COPIED_MS);
  const amountVes = shownAmountVes(props);
  const stage = order.stage === 'PAID' ? 'UNKNOWN' : order.stage;
  const isPayable = stage === 'PAYABLE';
  const words = STAGE_TEXTS[stage];
  const isCopied = (key: string) => copied?.worked === true && copied.key === key;

  // Check the order again, since the sheet's clock may be up to a second late.
  function copyData(key: string, text: string) {
    const { stage: now } = readTransferOrder(payment, error, serviceNow());
    if (now === 'PAYABLE' && text) void copy(key, text);
  }
  const copyButton = (key: string, label: string, text: string) =>
    isPayable && (
      <IconButton
        icon={isCopied(key) ? 'checkmark' : 'copy-outline'}
        label={label}
        onPress={() => copyData(key, text)}
      />
    );

  return (
    <>
      <View style={styles.head}>
        <View style={styles.phone}>
          <Icon name="phone-portrait-outline" size={22} color={colors.tealDark} />
        </View>
        <View style={styles.words}>
          <Text style={styles.eyebrow}>PAGO MÓVIL</Text>
          <Text accessibilityRole="header" maxFontSizeMultiplier={1.4} style={styles.title}>
            {words.title}
          </Text>
        </View>
        <CloseButton onPress={onClose} />
      </View>
      <ScrollView style={styles.scroll} contentContainerStyle={styles.content}>
        {amountVes > 0 && (
          <View style={styles.amountCard}>
            <View style={styles.words}>
              <Text style={styles.eyebrow}>
                {order.isExact ? 'MONTO EXACTO' : 'MONTO DEL VIAJE'}
              </Text>
              <Text style={styles.amount}>{moneyVes(amountVes)}</Text>
              <Text style={styles.note}>{words.note}</Text>
            </View>
            {copyButton('amount', 'Copiar monto exacto', order.amountText)}
          </View>
        )}
        {loading && !payment && (
          <View {...ANNOUNCED_NEWS} style={styles.line}>
            <Spinner size="small" color={colors.blueText} />
            <Text style={styles.note}>Preparando datos de pago…</Text>
          </View>
        )}
        {!!error && (
          <Text {...ANNOUNCED_ERROR} style={styles.alert}>
            {error}
          </Text>
        )}
        {order.rows.length > 0 && (
          <View style={styles.rows}>
            {order.rows.map(({ key, label, value }) => (
              <View key={key} style={styles.row}>
                <View style={styles.words}>
                  <Text style={styles.note}>{label}</Text>
                  <Text selectable style={styles.value}>
                    {value}
                  </Text>
                </View>
                {copyButton(key, `Copiar ${label}`, value)}
              </View>
            ))}
          </View>
        )}
        {isPayable && !!order.allData && (
          <Button
            icon={isCopied('all') ? 'checkmark' : 'copy-outline'}
            label={isCopied('all') ? 'Datos copiados' : 'Copiar todos los datos'}
            accessibilityLabel="Copiar todos los datos de Pago Móvil"
            onPress={() => copyData('all', order.allData)}
          />
        )}
      </ScrollView>
      <View style={[styles.foot, { paddingBottom: 14 + bottom }]}>
        <View style={styles.line}>
          <View
            style={[
              styles.dot,
              isPayable && { backgroundColor: colors.green },
              stage === 'REVIEW' && { backgroundColor: colors.warning },
            ]}
          />
          <Text style={styles.status}>{words.status}</Text>
          <Text {...ANNOUNCED_NEWS} style={styles.feedback}>
            {copied && !isCopied('all') ? COPY_TEXTS[`${copied.worked}`] : ''}
          </Text>
        </View>
        <Button kind="quiet" label="Cerrar" onPress={onClose} />
      </View>
    </>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  head: { flexDirection: 'row', alignItems: 'center', gap: 12, padding: 18, paddingBottom: 12 },
  phone: {
    width: 44,
    height: 44,
    borderRadius: 14,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.sky,
  },
  words: { flex: 1, minWidth: 0, gap: 1 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  title: { ...texts.title, color: c.text },
  scroll: { flexGrow: 0, flexShrink: 1 },
  content: { gap: 12, paddingHorizontal: 18, paddingBottom: 12 },
  amountCard: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 14,
    borderRadius: radius.lg,
    backgroundColor: c.surfaceAlt,
  },
  amount: { fontFamily: fonts.black, fontSize: 26, color: c.text },
  note: { ...texts.note, flexShrink: 1, lineHeight: 17, color: c.muted },
  line: { flexDirection: 'row', alignItems: 'center', gap: 9 },
  alert: {
    ...texts.label,
    padding: 12,
    borderRadius: radius.md,
    color: c.text,
    backgroundColor: c.dangerSoft,
  },
  rows: { paddingHorizontal: 14, borderRadius: radius.lg, borderWidth: 1, borderColor: c.line },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 56, paddingVertical: 6 },
  value: { ...texts.strong, fontSize: 15, color: c.text },
  foot: { gap: 10, paddingHorizontal: 18, paddingTop: 10 },
  dot: { width: 9, height: 9, borderRadius: 5, backgroundColor: c.muted },
  status: { ...texts.label, color: c.text },
  feedback: { ...texts.note, flex: 1, textAlign: 'right', color: c.text },
}));
