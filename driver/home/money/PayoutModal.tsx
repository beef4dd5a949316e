import { useState } from 'react';
import { Text } from 'react-native';

import { api } from '@/core/api/client';
import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { messageOf, useAction } from '@/core/tools/useAction';
import { Button } from '@/core/ui/Button';
import { showKeltoAlert } from '@/core/ui/dialogs';
import { texts } from '@/core/ui/texts';
import type { DriverFinance } from '@/domain/finance';
import { Field } from '@/driver/home/kit/Field';
import { Sheet } from '@/driver/home/kit/Sheet';

import type { FinanceReport } from './finance';

interface Props {
  open: boolean;
  finance: FinanceReport | null | undefined;
  onClose: () => void;
  /** After a save that the driver has taken note of. */
  onDone: () => unknown;
}

/** The Pago Móvil account that liquidations go to. */
export function PayoutModal({ open, finance, onClose, onDone }: Props) {
  const { styles } = useThemed(sheet);
  const [account, setAccount] = useState(EMPTY);
  const { busy, run } = useAction();
  // Filled when it opens; a report that comes later leaves alone what is being typed.
  const [wasOpen, setWasOpen] = useState(false);
  if (open !== wasOpen) {
    setWasOpen(open);
    if (open) setAccount(accountOf(finance));
  }

  const field = (name: keyof Account) => ({
    value: account[name],
    onChangeText: (text: string) => setAccount((last) => ({ ...last, [name]: text })),
  });

  const save = () =>
    run(async () => {
      try {
        await api('/driver/payout', { method: 'PUT', body: JSON.stringify(account) });
      } catch (failure) {
        return showKeltoAlert({
          title: 'No pudimos guardar la cuenta',
          message: messageOf(failure),
          tone: 'danger',
        });
      }
      await showKeltoAlert({
        title: 'Cuenta guardada',
        message: 'Administración usará estos datos en tus próximas liquidaciones.',
        tone: 'success',
        icon: 'checkmark-circle',
      });
      return onDone();
    });

  return (
    <Sheet
      open={open}
      title="Cuenta de pago"
      caption="Datos de Pago Móvil para recibir tus liquidaciones"
      onClose={onClose}
    >
      <Text accessibilityRole="header" style={styles.heading}>
        Titular
      </Text>
      <Field label="Nombre completo" autoComplete="name" {...field('holderName')} />
      <Field label="Cédula del titular" {...field('documentId')} />
      <Text accessibilityRole="header" style={styles.heading}>
        Pago Móvil
      </Text>
      <Field label="Banco o código" {...field('bankCode')} />
      <Field label="Teléfono" keyboardType="phone-pad" autoComplete="tel" {...field('phone')} />
      <Button large label="Guardar cuenta" loading={busy} disabledOpacity={0.6} onPress={save} />
    </Sheet>
  );
}

type Account = Omit<DriverFinance['payout'], 'complete'>;

const EMPTY: Account = { bankCode: '', phone: '', documentId: '', holderName: '' };

function accountOf(finance: Props['finance']): Account {
  const { bankCode = '', phone = '', documentId = '', holderName = '' } = finance?.payout ?? {};
  return { bankCode, phone, documentId, holderName };
}

const sheet = createThemedStyleSheet((c) => ({
  heading: { ...texts.section, marginTop: 4, color: c.text },
}));
