/*
 * Renders one recharge order and chooses what to show from its status and the time left. A payable
 * order gets the account details, a countdown, and the ways to report or cancel; one in review or
 * ended gets an outcome, and a paid one only the card with the amount. The order and the actions
 * come from the recharge object, while this view keeps just what is opened and the draft of the
 * report. Reporting and cancelling go through that object, and the changed order then comes back
 * as a new prop.
 */
import { useState } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { useCopy } from '@/core/tools/useCopy';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';
import type { RechargeOrder } from '@/domain/money';
import { type ChipTone, StatusChip } from '@/passenger/kit/StatusChip';
import { TextLink } from '@/passenger/kit/TextLink';

import { CancelOrderDialog } from './CancelOrderDialog';
import { formatClock, readOrder, rechargeText, vesText } from './rechargeRules';
import { ReportForm } from './ReportForm';
import type { Recharge } from './useRecharge';

/**
 * A status that isn't listed here is shown as its raw code, without a tone, so a new one from the
 * service still gets a chip. The keys must match the codes that readOrder returns.
 */
const STATUSES: Record<string, { label: string; tone?: ChipTone }> = {
  PAID: { label: 'ACREDITADA', tone: 'green' },
  REVIEW: { label: 'REVISIÓN', tone: 'warning' },
  PENDING: { label: 'PENDIENTE' },
  EXPIRED: { label: 'VENCIDA' },
  CANCELLED: { label: 'CANCELADA' },
};

interface Props {
  /**
   * Passed separately although recharge has an order too, because that one may be undefined. The
   * caller has already checked this one.
   */
  order: RechargeOrder;
  recharge: Recharge;
}

/** A recharge order, from waiting for the transfer until its end. */
export function OrderView({ order, recharge }: Props) {
  const { styles, colors } = useThemed(sheet);
  // One value for both, so the form and the dialog are never open together: pressing cancel while
  // the form is open replaces it with the dialog.
  const [opened, setOpened] = useState<'report' | 'cancel' | null>(null);
  // Kept here, so that the form still has what was typed when it is opened again.
  const [report, setReport] = useState({ reference: '', bank: '', senderPhone: '' });
  // Worked out again on each render from the ticking recharge.now, so an order stops being payable
  // when its time is up, without an answer from the service. Part of a second counts as none: with
  // 0.5 seconds left, secondsLeft is 0, the payment details disappear and isOver is true.
  const { status, secondsLeft, isPayable, isOver } = readOrder(order, recharge.now);
  const { busy, detects } = recharge;
  return (
    <>
      <View style={styles.card}>
        <View style={styles.head}>
          <Text style={styles.eyebrow}>MONTO EXACTO</Text>
          <StatusChip {...(STATUSES[status] ?? { label: status })} />
        </View>
        <Text selectable style={styles.amount}>
          Bs. {vesText(order.amountVes)}
        </Text>
        <Text style={styles.note}>Orden {order.code}</Text>
        {isPayable && <Text style={styles.note}>Paga exactamente este monto.</Text>}
      </View>

      {isPayable && (
        <>
          <Account order={order} />
          <View style={styles.wait}>
            <Spinner size="small" color={colors.blueText} />
            <View style={styles.words}>
              <Text style={styles.label}>Esperando pago</Text>
              <Text style={styles.note}>
                {detects
                  ? 'El saldo se acreditará al confirmarse el Pago Móvil.'
                  : 'Realiza el Pago Móvil y conserva la referencia.'}
              </Text>
            </View>
            <Text style={styles.clock}>{formatClock(secondsLeft)}</Text>
          </View>
          <View style={styles.links}>
            <TextLink
              kind="button"
              icon="receipt-outline"
              label="Reportar pago"
              disabled={busy}
              onPress={() => setOpened(opened === 'report' ? null : 'report')}
            />
            <TextLink
              kind="button"
              icon="close-circle-outline"
              label="Cancelar orden"
              disabled={busy}
              onPress={() => setOpened('cancel')}
            />
          </View>
          {opened === 'report' && (
            <ReportForm
              report={report}
              busy={busy}
              onChange={setReport}
              onSend={() => recharge.report(report)}
            />
          )}
        </>
      )}
      {status === 'REVIEW' && (
        <Outcome
          title="Pago en revisión"
          text="Recibimos los datos del pago. Te avisaremos al finalizar la revisión."
        />
      )}
      {isOver && (
        <>
          <Outcome
            title={status === 'CANCELLED' ? 'Orden cancelada' : 'Orden vencida'}
            text="No pagues esta orden. Genera una nueva recarga si lo necesitas."
          />
          <Button large icon="add" label="Nueva recarga" onPress={recharge.again} />
        </>
      )}
      {opened === 'cancel' && (
        <CancelOrderDialog
          code={order.code}
          busy={busy}
          onKeep={() => setOpened(null)}
          onCancel={async () => {
            // Waiting keeps the dialog on the screen, with its buttons blocked, while the request
            // runs. If the order has ended in the meantime, cancel returns without sending
            // anything, and the dialog closes to reveal the outcome. The dialog is drawn outside
            // the payable part, so it doesn't vanish when the time runs out.
            await recharge.cancel();
            setOpened(null);
          }}
        />
      )}
    </>
  );
}

const COPIED_MS = 2200;

/**
 * Offers the payment details in two ways: as rows whose values can be selected one by one, and as
 * a single text from rechargeText. That text also has the amount and the order's code, which the
 * rows lack, and the country if it is known.
 */
function Account({ order }: { order: RechargeOrder }) {
  const { styles, colors } = useThemed(sheet);
  const { copied, copy } = useCopy(order.id, COPIED_MS);
  // Only a copy that worked counts. Before the first copy, or after one that failed, the button
  // keeps offering to copy.
  const isCopied = copied?.worked === true;
  // The payment part may be missing. Each value is then undefined, and its row keeps the label
  // with nothing beside it.
  const { bankCode, phone, document, holder } = order.payment ?? {};
  return (
    <>
      <View style={styles.rows}>
        <Info label="Banco" value={bankCode} />
        <Info label="Teléfono" value={phone} />
        <Info label="Documento" value={document} />
        <Info label="Titular" value={holder} />
      </View>
      <Press
        accessibilityLabel="Copiar todos los datos de recarga"
        onPress={() => void copy('all', rechargeText(order))}
        style={styles.copy}
      >
        <Icon
          name={isCopied ? 'checkmark-circle' : 'copy-outline'}
          size={22}
          color={colors.onLime}
        />
        <View {...ANNOUNCED_NEWS} style={styles.words}>
          <Text style={styles.copyTitle}>
            {isCopied ? 'Datos copiados' : 'Copiar datos de recarga'}
          </Text>
          <Text style={styles.copyText}>
            {isCopied
              ? 'Ya puedes pegarlos en tu app bancaria.'
              : 'Monto, banco, teléfono, documento, titular y orden.'}
          </Text>
        </View>
      </Press>
    </>
  );
}

/**
 * The value can be selected, so that the passenger can copy a single detail. A long one, such as a
 * holder's name, may wrap below its label and still stays at the right edge because of its
 * automatic left margin.
 */
function Info({ label, value }: { label: string; value?: string }) {
  const { styles } = useThemed(sheet);
  return (
    <View style={styles.row}>
      <Text style={styles.note}>{label}</Text>
      <Text selectable style={styles.value}>
        {value}
      </Text>
    </View>
  );
}

/**
 * Used both for a payment in review and for an order that has ended. It has no action of its own;
 * the button for a new recharge is added beside it by OrderView.
 */
function Outcome({ title, text }: { title: string; text: string }) {
  const { styles } = useThemed(sheet);
  return (
    <View {...ANNOUNCED_NEWS} style={styles.outcome}>
      <Text style={styles.label}>{title}</Text>
      <Text style={styles.note}>{text}</Text>
    </View>
  );
}

/**
 * Shared by the four components above, so a change to a style such as note or value shows in
 * several places. In words, flex with a minWidth of 0 lets long text shrink and wrap instead of
 * pushing its neighbours, such as the clock, out of the row.
 */
const sheet = createThemedStyleSheet((c) => ({
  card: { gap: 2, padding: 14, borderRadius: radius.lg, backgroundColor: c.surfaceAlt },
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 10 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  amount: { fontFamily: fonts.black, fontSize: 28, color: c.text },
  note: { ...texts.note, lineHeight: 17, color: c.muted },
  label: { ...texts.label, color: c.text },
  words: { flex: 1, minWidth: 0 },
  rows: { paddingHorizontal: 14, borderWidth: 1, borderColor: c.line, borderRadius: radius.lg },
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    // Centres the content vertically. By default, a row that can wrap has it at the top.
    alignContent: 'center',
    justifyContent: 'space-between',
    columnGap: 12,
    minHeight: 40,
  },
  value: { ...texts.strong, marginLeft: 'auto', textAlign: 'right', color: c.text },
  copy: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 58,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderRadius: 14,
    backgroundColor: c.lime,
  },
  copyTitle: { ...texts.strong, ...texts.onLime },
  copyText: { ...texts.note, ...texts.onLime },
  wait: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: 4 },
  clock: { fontFamily: fonts.black, fontSize: 19, color: c.text },
  links: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'space-between',
    gap: 12,
    paddingVertical: 8,
  },
  outcome: { gap: 2, padding: 14, borderRadius: radius.lg, backgroundColor: c.warningSoft },
}));
