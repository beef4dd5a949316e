/*
 * Asks for confirmation before an unpaid order is given up. Keeping the order and going back share
 * one handler, which does nothing while the cancellation runs. The dialog neither sends a request
 * nor closes itself: both outcomes are callbacks, and the parent takes it off the screen.
 */
import { Text, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { Button } from '@/core/ui/Button';
import { DialogCard, DialogHead } from '@/core/ui/DialogCard';
import { texts } from '@/core/ui/texts';

interface Props {
  code?: string;
  busy: boolean;
  onKeep: () => void;
  onCancel: () => void;
}

export function CancelOrderDialog({ code, busy, onKeep, onCancel }: Props) {
  const { styles, colors } = useThemed(sheet);
  // The card's back action isn't given a disabled state as the buttons are, so the check on busy
  // has to be in the handler. Without it, going back would close the dialog in the middle of a
  // request.
  const keep = () => {
    if (!busy) onKeep();
  };
  return (
    <DialogCard title="¿Cancelar esta orden?" onBack={keep}>
      <DialogHead
        icon="warning-outline"
        title="¿Cancelar esta orden?"
        text="Cancélala solo si todavía no realizaste el Pago Móvil. El monto reservado quedará liberado."
        color={colors.warning}
        tile={colors.warningSoft}
      />
      {!!code && (
        <View style={styles.code}>
          <Text style={styles.eyebrow}>ORDEN</Text>
          <Text style={styles.value}>{code}</Text>
        </View>
      )}
      <Button label="Mantener orden" disabled={busy} onPress={keep} />
      <Button
        kind="danger"
        label={busy ? 'Cancelando…' : 'Cancelar orden'}
        waiting={busy}
        disabled={busy}
        onPress={onCancel}
      />
    </DialogCard>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  code: {
    alignItems: 'center',
    padding: 10,
    borderRadius: radius.md,
    backgroundColor: c.surfaceAlt,
  },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  value: { ...texts.strong, color: c.text },
}));
