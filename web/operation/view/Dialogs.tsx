import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { Button } from '@/core/ui/Button';
import { DialogCard } from '@/core/ui/DialogCard';
import { Icon } from '@/core/ui/Icon';
import { ProfileAvatar } from '@/core/ui/ProfileAvatar';
import { texts } from '@/core/ui/texts';
import { DriverUnpaidReports } from '@/driver/dispatch/unpaid/DriverUnpaidReports';
import { selectedPassenger } from '@/driver/journey/figures';
import { useTones } from '@/driver/kit/useTones';

import { alertToRead, canAct } from '../figures';
import { useActions, useDay } from './context';
import { PassengerDialog } from './PassengerDialog';

/** One at a time; while the unit moves they wait. */
export function Dialogs() {
  const { openUnpaid } = useActions();
  const mayAct = useDay(canAct);
  const unpaidIsOpen = useDay((state) => state.unpaidIsOpen);
  const passenger = useDay(selectedPassenger);
  return (
    <>
      <PaymentDialog />
      {passenger && mayAct && !unpaidIsOpen && <PassengerDialog passenger={passenger} />}
      <DriverUnpaidReports open={unpaidIsOpen} canAct={mayAct} onClose={() => openUnpaid(false)} />
    </>
  );
}

/** An electronic payment has come in: nobody must pay it again in cash. */
function PaymentDialog() {
  const { styles } = useThemed(sheet);
  const { good } = useTones();
  const { dismissPaymentAlert } = useActions();
  const alert = useDay(alertToRead);
  if (!alert) return null;
  return (
    <DialogCard title="Pago confirmado" onBack={dismissPaymentAlert}>
      <Icon name="checkmark-circle" size={48} color={good} style={styles.icon} />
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
        <Text style={[styles.note, { color: good }]}>No cobrar efectivo</Text>
      </View>
      <Button large label="Entendido" onPress={dismissPaymentAlert} />
    </DialogCard>
  );
}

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
