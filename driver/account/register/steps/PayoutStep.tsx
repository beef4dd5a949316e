import { useState } from 'react';
import { Text } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { texts } from '@/core/ui/texts';

import { Field, Intro, SelectField } from '../fields';
import { KeltoBankPicker } from '../KeltoBankPicker';
import { bankOf } from '../pickerSearch';
import type { ApplicationFormState } from '../useApplicationForm';

export function PayoutStep({ form, field, choose }: ApplicationFormState) {
  const { styles } = useThemed(sheet);
  const [isPicking, setIsPicking] = useState(false);
  const bank = bankOf(form.bankCode);
  return (
    <>
      <Intro
        icon="wallet-outline"
        title="Recibir tus ganancias"
        text="Estos datos se utilizarán para tus liquidaciones."
      />
      <Text style={styles.label}>BANCO PARA PAGO MÓVIL *</Text>
      <SelectField
        icon="business-outline"
        label="Banco de cobro"
        placeholder="Selecciona tu banco"
        value={bank ? `${bank.name} · ${bank.code}` : ''}
        onPress={() => setIsPicking(true)}
      />
      <Field
        icon="call-outline"
        placeholder="Teléfono Pago Móvil"
        keyboardType="phone-pad"
        {...field('payoutPhone')}
      />
      <Field
        icon="card-outline"
        placeholder="Documento del titular"
        autoCapitalize="characters"
        {...field('payoutDocumentId')}
      />
      <Field
        icon="person-outline"
        placeholder="Titular"
        autoCapitalize="words"
        {...field('payoutHolderName')}
      />
      {isPicking && (
        <KeltoBankPicker
          selectedCode={form.bankCode}
          onClose={() => setIsPicking(false)}
          onSelect={(bankCode) => {
            choose({ bankCode });
            setIsPicking(false);
          }}
        />
      )}
    </>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  label: { ...texts.eyebrow, marginTop: 5, fontSize: 11, color: c.muted },
}));
