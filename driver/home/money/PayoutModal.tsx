import { useForm } from 'react-hook-form';
import { Text } from 'react-native';

import { read } from '@/core/api/read';
import { settled } from '@/core/api/settled';
import { tell } from '@/core/api/tell';
import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { messageOf, useAction } from '@/core/tools/useAction';
import { Button } from '@/core/ui/Button';
import { showKeltoAlert } from '@/core/ui/dialogs';
import { Sheet } from '@/core/ui/Sheet';
import { texts } from '@/core/ui/texts';
import type { DriverFinance } from '@/domain/finance';
import { FormField } from '@/driver/home/kit/FormField';

import type { FinanceReport } from './finance';

type Account = Omit<DriverFinance['payout'], 'complete'>;

const FIELDS = ['bankCode', 'phone', 'documentId', 'holderName'] as const;

interface Props {
  open: boolean;
  finance: FinanceReport | null | undefined;
  onClose: () => void;
  /** Called once the account is saved and the driver has closed the message about it. */
  onDone: () => unknown;
}

/** The Pago Móvil account to which the driver's money is sent. */
export function PayoutModal({ open, finance, onClose, onDone }: Props) {
  const { busy, run } = useAction();

  async function save(account: Account) {
    try {
      await settled<unknown>(tell('/driver/payout', account, { method: 'PUT' }), async () => {
        const { payout } = await read<DriverFinance>('/driver/finance');
        return FIELDS.every((field) => payout[field] === account[field]) ? payout : undefined;
      });
    } catch (failure) {
      return showKeltoAlert({
        title: 'No pudimos guardar la cuenta',
        message: messageOf(failure),
        tone: 'danger',
      });
    }
    // Nothing is sent to an account with an empty field.
    const isWhole = FIELDS.every((field) => account[field].trim() !== '');
    await showKeltoAlert({
      title: 'Cuenta guardada',
      message: isWhole
        ? 'Administración usará estos datos en tus próximas liquidaciones.'
        : 'Aún faltan datos. Complétalos para recibir tus liquidaciones.',
      tone: isWhole ? 'success' : 'warning',
      icon: 'checkmark-circle-outline',
    });
    return onDone();
  }

  return (
    <Sheet
      open={open}
      title="Cuenta de pago"
      caption="Datos de Pago Móvil para recibir tus liquidaciones"
      ignoresVeil
      onClose={onClose}
    >
      <PayoutForm
        payout={finance?.payout}
        busy={busy}
        onSave={(account) => run(() => save(account))}
      />
    </Sheet>
  );
}

interface FormProps {
  payout: FinanceReport['payout'];
  busy: boolean;
  onSave: (account: Account) => unknown;
}

/** Filled only when it opens, so that a later report doesn't replace what is being typed. */
function PayoutForm({ payout, busy, onSave }: FormProps) {
  const { styles } = useThemed(sheet);
  const { bankCode = '', phone = '', documentId = '', holderName = '' } = payout ?? {};
  const form = useForm<Account>({ defaultValues: { bankCode, phone, documentId, holderName } });
  return (
    <>
      <Text accessibilityRole="header" style={styles.heading}>
        Titular
      </Text>
      <FormField form={form} name="holderName" label="Nombre completo" autoComplete="name" />
      <FormField form={form} name="documentId" label="Cédula del titular" />
      <Text accessibilityRole="header" style={styles.heading}>
        Pago Móvil
      </Text>
      <FormField form={form} name="bankCode" label="Banco o código" />
      <FormField
        form={form}
        name="phone"
        label="Teléfono"
        keyboardType="phone-pad"
        autoComplete="tel"
      />
      <Button
        large
        label="Guardar cuenta"
        loading={busy}
        disabledOpacity={0.6}
        onPress={form.handleSubmit(onSave)}
      />
    </>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  heading: { ...texts.section, marginTop: 4, color: c.text },
}));
