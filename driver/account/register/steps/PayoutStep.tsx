/*
 * Shows the payout step: a bank from a picker, and the phone, document and name of the holder as
 * typed text. The form state in the props owns the values, and only the picker's visibility is
 * kept here.
 */
import { useState } from 'react';

import { bankOf } from '@/domain/driverApplication';

import { Field, FieldLabel, Intro, SelectField } from '../fields';
import { KeltoBankPicker } from '../KeltoBankPicker';
import type { ApplicationFormState } from '../useApplicationForm';

export function PayoutStep({ form, field, choose }: ApplicationFormState) {
  const [isPicking, setIsPicking] = useState(false);
  // The form stores just the code. An unknown one, such as "102" instead of "0102", finds no bank,
  // so the field shows its placeholder and `stepProblem` asks for a valid bank.
  const bank = bankOf(form.bankCode);
  return (
    <>
      <Intro
        icon="wallet-outline"
        title="Recibir tus ganancias"
        text="Estos datos se utilizarán para tus liquidaciones."
      />
      <FieldLabel text="BANCO PARA PAGO MÓVIL *" />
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
            // Only the bank is mandatory in this step. `holderOf` fills the other three if they
            // are blank.
            choose({ bankCode });
            setIsPicking(false);
          }}
        />
      )}
    </>
  );
}
