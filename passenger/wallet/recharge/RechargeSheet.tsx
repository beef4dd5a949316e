/*
 * Frames the whole recharge in one sheet and picks its content from the state of the recharge
 * object. The frame shows progress and errors for whatever is inside, so the forms don't have to.
 * The content goes from choosing an amount to looking up an order and then to the order itself,
 * with notices when the lookup fails or recharging is disabled.
 */
import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { Button } from '@/core/ui/Button';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Sheet } from '@/core/ui/Sheet';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';

import { AmountForm } from './AmountForm';
import { OrderView } from './OrderView';
import type { Recharge } from './useRecharge';

export function RechargeSheet({ recharge }: { recharge: Recharge }) {
  const { isOpen, order, busy, error, close } = recharge;
  return (
    <Sheet
      open={isOpen}
      eyebrow="SALDO KELTO"
      title={order ? 'Recarga' : 'Recargar saldo'}
      closeLabel="Cerrar recarga"
      busy={busy}
      failure={error}
      onClose={close}
    >
      <Body recharge={recharge} />
    </Sheet>
  );
}

/**
 * The order of these checks matters. A loaded order comes first, so that a later poll that fails
 * doesn't replace it with the offline notice.
 */
function Body({ recharge }: { recharge: Recharge }) {
  const { styles, colors } = useThemed(sheet);
  const { order, lookUp, isEnabled, close } = recharge;
  // The key gives another order a fresh view, so a half-typed report or an open dialog isn't
  // carried over from the previous one.
  if (order) return <OrderView key={order.id} order={order} recharge={recharge} />;
  // An order's id is known here, but it has never been loaded. Offering the amount form instead
  // could lead to a second order beside the first.
  if (lookUp?.isError) {
    return (
      <Notice
        icon="cloud-offline-outline"
        title="No pudimos consultar tu recarga"
        text="Verifica tu conexión antes de crear otra orden."
        action="Reintentar"
        onAction={() => void lookUp.refetch()}
      />
    );
  }
  // The lookup is null while no order is chosen. One that is present without data or an error is
  // still loading.
  if (lookUp) {
    return (
      <View {...ANNOUNCED_NEWS} style={styles.wait}>
        <Spinner color={colors.blueText} />
        <Text style={styles.text}>Consultando tu recarga pendiente…</Text>
      </View>
    );
  }
  // Checked last, so that an existing order can still be followed and paid after new recharges
  // have been disabled.
  if (isEnabled) return <AmountForm recharge={recharge} />;
  return (
    <Notice
      icon="card-outline"
      title="Recargas no disponibles"
      text="Pago Móvil no está habilitado en este momento."
      action="Cerrar"
      onAction={close}
    />
  );
}

interface NoticeProps {
  icon: IconName;
  title: string;
  text: string;
  action: string;
  onAction: () => void;
}

function Notice({ icon, title, text, action, onAction }: NoticeProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View style={styles.wait}>
      <Icon name={icon} size={32} color={colors.muted} />
      <Text style={styles.title}>{title}</Text>
      <Text style={styles.text}>{text}</Text>
      <Button kind="quiet" label={action} onPress={onAction} style={styles.button} />
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  wait: { alignItems: 'center', gap: 8, paddingVertical: 22 },
  title: { ...texts.section, textAlign: 'center', color: c.text },
  text: { ...texts.body, textAlign: 'center', color: c.muted },
  button: { alignSelf: 'stretch', marginTop: 10 },
}));
