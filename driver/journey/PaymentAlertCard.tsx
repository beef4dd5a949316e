/*
 * Draws the dialog that confirms a payment: who paid, by which method and how much, above a note
 * not to collect cash. It keeps no state and formats nothing, so the alert must bring its name,
 * method and amount ready to show. The caller decides when the card appears and disappears.
 */
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { Button } from '@/core/ui/Button';
import { DialogCard } from '@/core/ui/DialogCard';
import { Icon } from '@/core/ui/Icon';
import { ProfileAvatar } from '@/core/ui/ProfileAvatar';
import { texts } from '@/core/ui/texts';
import { useTones } from '@/driver/kit/useTones';

import type { PaymentAlert } from './notices';

interface PaymentAlertCardProps {
  alert: PaymentAlert;
  label: string;
  /**
   * Runs for the dialog's back action as well as for the button, so both ways out count as having
   * read the alert. The card doesn't close itself; the caller has to remove it here.
   */
  onRead: () => void;
}

/** Tells the driver that an electronic payment has arrived, so that nobody pays again in cash. */
export function PaymentAlertCard({ alert, label, onRead }: PaymentAlertCardProps) {
  const { styles } = useThemed(sheet);
  const tones = useTones();
  return (
    <DialogCard title="Pago confirmado" onBack={onRead}>
      <Icon name="checkmark-circle" size={48} color={tones.good} style={styles.icon} />
      <Text accessibilityRole="header" style={styles.title}>
        Pago confirmado
      </Text>
      <View style={styles.person}>
        <ProfileAvatar name={alert.name} uri={alert.avatarUrl} size={52} />
        <View style={styles.words}>
          <Text style={styles.name}>{alert.name}</Text>
          <Text style={styles.method}>{alert.method}</Text>
        </View>
      </View>
      <View style={styles.box}>
        <Text style={styles.amount}>{alert.amount}</Text>
        <Text style={[styles.note, { color: tones.good }]}>No cobrar efectivo</Text>
      </View>
      <Button large label={label} onPress={onRead} />
    </DialogCard>
  );
}

/**
 * The colours come from the current theme through `c`, so none is fixed here. `minWidth: 0`
 * together with `flex: 1` lets a long name wrap beside the avatar instead of pushing the row
 * wider.
 */
const sheet = createThemedStyleSheet((c) => ({
  icon: { alignSelf: 'center' },
  title: { fontFamily: fonts.black, fontSize: 22, textAlign: 'center', color: c.text },
  person: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1, minWidth: 0 },
  name: { ...texts.strong, fontSize: 17, color: c.text },
  method: { ...texts.body, fontSize: 14, color: c.muted },
  box: { alignItems: 'center', padding: 16, borderRadius: 16, backgroundColor: c.successSoft },
  amount: { fontFamily: fonts.black, fontSize: 28, color: c.text },
  note: { ...texts.strong, fontSize: 16 },
}));
