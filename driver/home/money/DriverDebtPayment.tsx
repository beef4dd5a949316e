/*
 * Lets a driver create a payment order for a debt, copy the bank details for the transfer and
 * follow the order until it ends. `useDebtPayment` supplies the order, its loading state and the
 * actions, while the component keeps just the typed amount and the last copy message. A waiting
 * order hides the form, so a second one can't be started beside it. Once the order has ended, its
 * outcome stays visible, and the form returns if there is still a debt.
 */
import { useState } from 'react';
import { Text, TextInput, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { ANNOUNCED_ERROR, ANNOUNCED_NEWS } from '@/core/ui/announced';
import { Button } from '@/core/ui/Button';
import { Card } from '@/core/ui/Card';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';
import { clipboard } from '@/device/clipboard';
import type { DebtPaymentOrder } from '@/domain/money';
import { amountText, dayAndTimeText } from '@/driver/kit/formats';

import { isWaiting, useDebtPayment } from './useDebtPayment';

interface Props {
  /** In dollars, never negative. */
  debt: number;
  /** Called when a payment has arrived. */
  onRefresh: () => void;
}

/**
 * Headings by the status that the service sends. An unknown status is shown as it came, so a new
 * one doesn't break the card.
 */
const STATUSES: Record<string, string> = {
  PENDING: 'Esperando Pago Móvil',
  REVIEW: 'Pago en revisión',
  PAID: 'Abono confirmado',
  EXPIRED: 'Orden vencida',
  CANCELLED: 'Orden cancelada',
};

/** Lets the driver pay a debt by Pago Móvil from their own bank. */
export default function DriverDebtPayment({ debt, onRefresh }: Props) {
  const { styles, colors } = useThemed(sheet);
  // Gets `onRefresh` so that the parent can reload its report when a payment has arrived, which in
  // turn brings a new `debt` here.
  const payment = useDebtPayment(debt, onRefresh);
  const { order, isLoaded, error } = payment;
  // The raw text of the input. It goes to `payment.create` unparsed, and is empty if the driver
  // leaves the field alone, with the whole debt showing as the placeholder.
  const [amount, setAmount] = useState('');
  // The text is shown only while `of` equals the id of the current order. At the start `of` is "",
  // which differs from the undefined id of a missing order, so nothing appears.
  const [feedback, setFeedback] = useState({ of: '', text: '' });
  // An order keeps the card open even at a debt of 0. Otherwise the confirmation would vanish as
  // soon as the payment had cleared the debt. The return has to stay below the hooks, which must
  // run in every render.
  if (debt <= 0 && !order) return null;

  /** Remember the order, so that this text isn't shown for the next one. */
  const tell = (text: string) => setFeedback({ of: order?.id ?? '', text });
  // If the clipboard refuses, the driver is asked to select the text by hand, which is why the
  // amount and the account values are `selectable`. Both outcomes are handled here, so callers
  // needn't wait for the promise.
  const copy = (text: string, label: string) =>
    clipboard.copy(text).then(
      () => tell(`${label} copiado`),
      () => tell('Selecciona el texto para copiar.'),
    );

  // The two blocks can appear together: with an expired order and a debt of 12.50, the card shows
  // the outcome and below it the form. With a pending order, the bank details take the place of
  // both.
  return (
    <Card style={styles.card}>
      <Text accessibilityRole="header" style={styles.title}>
        Pagar deuda con KELTO
      </Text>
      <Text style={styles.note}>
        Pago Móvil · Abono directo a tu cuenta de conductor, no al saldo de pasajero.
      </Text>
      {order && (
        <>
          <Text {...ANNOUNCED_NEWS} style={[styles.status, order.status === 'PAID' && styles.paid]}>
            {STATUSES[order.status] ?? order.status} · ${amountText(order.amountUsd)}
          </Text>
          <Text selectable style={styles.code}>
            {order.code}
          </Text>
          {order.status === 'PENDING' ? (
            <Transfer order={order} onCopy={copy} />
          ) : (
            <Text style={styles.note}>{OUTCOMES[order.status] ?? UNCLEAR}</Text>
          )}
          <Button
            kind="quiet"
            icon="refresh"
            label="Verificar estado del pago"
            onPress={payment.check}
          />
        </>
      )}
      {!isWaiting(order) && debt > 0 && (
        <>
          <Text style={styles.status}>Deuda actual: ${amountText(debt)}</Text>
          <TextInput
            accessibilityLabel="Monto a abonar en dólares"
            keyboardType="decimal-pad"
            placeholder={amountText(debt)}
            placeholderTextColor={colors.muted}
            value={amount}
            onChangeText={setAmount}
            style={styles.input}
          />
          <Button
            label="Generar orden de Pago Móvil"
            loading={payment.isCreating}
            disabled={!isLoaded}
            disabledOpacity={0.5}
            onPress={() => payment.create(amount)}
          />
        </>
      )}
      {!isLoaded && <Spinner color={colors.navy} />}
      {!!error && (
        <Text {...ANNOUNCED_ERROR} style={styles.error}>
          {error}
        </Text>
      )}
      {order?.id === feedback.of && (
        <Text {...ANNOUNCED_NEWS} style={styles.note}>
          {feedback.text}
        </Text>
      )}
    </Card>
  );
}

/**
 * `PENDING` is absent because `Transfer` is shown for it. `EXPIRED`, `CANCELLED` and unknown
 * statuses fall back to `UNCLEAR`.
 */
const OUTCOMES: Record<string, string> = {
  PAID: 'Tu cuenta ya fue acreditada. El servidor recalcula la autorización financiera.',
  REVIEW: 'El pago necesita revisión. No transfieras nuevamente.',
};
/**
 * An order can end after the driver has sent the money, so this text warns against paying twice
 * instead of inviting a new transfer.
 */
const UNCLEAR =
  'Si ya transferiste, no vuelvas a pagar. Contacta soporte con el código de orden y referencia bancaria.';

interface TransferProps {
  order: DebtPaymentOrder;
  /**
   * `label` begins the message shown afterwards: "Documento" gives "Documento copiado".
   */
  onCopy: (text: string, label: string) => void;
}

/** The details that the driver's bank asks for. A tap copies each of them. */
function Transfer({ order, onCopy }: TransferProps) {
  const { styles, colors } = useThemed(sheet);
  // An order may come without payment details. The rows then stay, with empty values, and the
  // amount can still be copied.
  const { bankCode = '', phone = '', document = '', holder = '' } = order.payment ?? {};
  // The keys serve three times: as the visible names, in the accessibility labels and in the copy
  // message. Their order is the order of the rows.
  const account = { Banco: bankCode, Teléfono: phone, Documento: document, Titular: holder };
  // One text for both uses, so what is copied can't differ from what is shown: 456.25 reads "Bs.
  // 456.25" and is copied as "456,25".
  const amount = amountText(order.amountVes);
  return (
    <>
      <Text selectable adjustsFontSizeToFit numberOfLines={1} style={styles.amount}>
        Bs. {amount}
      </Text>
      <Button
        kind="navy"
        icon="copy-outline"
        label="Copiar monto exacto"
        onPress={() => onCopy(amount.replace('.', ','), 'Monto exacto')}
      />
      <View>
        {Object.entries(account).map(([name, value]) => (
          <Press
            key={name}
            accessibilityLabel={`Copiar ${name}`}
            accessibilityValue={{ text: value }}
            onPress={() => onCopy(value, name)}
            style={styles.row}
          >
            <Text style={styles.rowName}>{name}</Text>
            <Text selectable style={styles.rowValue}>
              {value}
            </Text>
            <Icon name="copy-outline" size={17} color={colors.blueText} />
          </Press>
        ))}
      </View>
      <Text style={styles.note}>Vence: {dayAndTimeText(order.expiresAt)}</Text>
      <Text style={styles.note}>
        Transfiere una sola vez el monto exacto. El detector confirmará el abono automáticamente. No
        repitas el pago si tarda en aparecer.
      </Text>
    </>
  );
}

/**
 * `paid` follows `status` in its array and changes only the colour. The fixed width of `rowName`
 * makes the values start at the same place in all rows.
 */
const sheet = createThemedStyleSheet((c) => ({
  card: { gap: 10 },
  title: { ...texts.section, color: c.text },
  note: { ...texts.note, lineHeight: 17, color: c.muted },
  status: { ...texts.strong, color: c.text },
  paid: { color: c.green },
  code: { ...texts.label, letterSpacing: 0.6, color: c.muted },
  amount: { fontFamily: fonts.black, fontSize: 28, lineHeight: 34, color: c.text },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 46,
    borderBottomWidth: 1,
    borderBottomColor: c.line,
  },
  rowName: { width: 82, ...texts.body, color: c.muted },
  rowValue: { flex: 1, ...texts.strong, color: c.text },
  input: {
    minHeight: 52,
    paddingHorizontal: 14,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: c.line,
    fontFamily: fonts.bold,
    fontSize: 18,
    color: c.text,
    backgroundColor: c.surfaceAlt,
  },
  error: { ...texts.label, color: c.danger },
}));
