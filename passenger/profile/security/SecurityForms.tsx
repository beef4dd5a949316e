import { useState } from 'react';
import { Text } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { displayedNumber } from '@/core/tools/rows';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { Button } from '@/core/ui/Button';
import { Sheet } from '@/core/ui/Sheet';
import { texts } from '@/core/ui/texts';
import { InlineNotice } from '@/passenger/kit/pageKit';
import { moneyUsd } from '@/passenger/ride/money';
import { AuthField } from '@/passenger/shell/auth/AuthField';
import { PasswordField } from '@/passenger/shell/auth/PasswordField';
import { useAccessWallet } from '@/passenger/wallet/useAccessWallet';

import type { SecurityForms as Forms } from './useSecurityForms';

export function SecurityForms(forms: Forms) {
  const { form, close, busy } = forms;
  return (
    <>
      <Sheet
        open={form === 'password'}
        busy={busy}
        eyebrow="SEGURIDAD"
        title="Cambiar contraseña"
        onClose={close}
      >
        <PasswordForm {...forms} />
      </Sheet>
      <Sheet
        open={form === 'delete'}
        busy={busy}
        eyebrow="ACCIÓN DEFINITIVA"
        title="Eliminar cuenta"
        onClose={close}
      >
        <DeletionForm {...forms} />
      </Sheet>
    </>
  );
}

function PasswordForm({ typed, type, busy, error, submitPassword }: Forms) {
  const [isShown, setIsShown] = useState(false);
  const field = { placeholder: '••••••••', isShown };
  return (
    <>
      <PasswordField
        {...field}
        label="Contraseña actual"
        autoComplete="current-password"
        value={typed.current}
        onChangeText={(current) => type({ current })}
        onToggle={() => setIsShown(!isShown)}
      />
      <PasswordField
        {...field}
        label="Nueva contraseña"
        autoComplete="new-password"
        value={typed.next}
        onChangeText={(next) => type({ next })}
      />
      <PasswordField
        {...field}
        label="Repite la contraseña"
        autoComplete="new-password"
        value={typed.repeated}
        onChangeText={(repeated) => type({ repeated })}
      />
      <Failure text={error} />
      <Button
        large
        label={busy ? 'Actualizando…' : 'Actualizar contraseña'}
        waiting={busy}
        disabled={busy}
        onPress={submitPassword}
      />
    </>
  );
}

function DeletionForm({ typed, type, busy, error, submitDeletion }: Forms) {
  const [isShown, setIsShown] = useState(false);
  const balance = useAccessWallet().data?.wallet?.balanceUsd;
  const loss =
    (displayedNumber(balance) ?? 0) > 0 ? ` Perderás tu saldo de ${moneyUsd(balance)}.` : '';
  return (
    <>
      <InlineNotice
        tone="danger"
        icon="warning-outline"
        text={`Se retirarán tu foto, contacto, favoritos y acceso. Los registros financieros se conservan anonimizados por seguridad contable.${loss}`}
      />
      <PasswordField
        label="Contraseña actual"
        placeholder="••••••••"
        autoComplete="current-password"
        value={typed.current}
        onChangeText={(current) => type({ current })}
        isShown={isShown}
        onToggle={() => setIsShown(!isShown)}
      />
      <AuthField
        icon="create-outline"
        label="Escribe ELIMINAR"
        placeholder="ELIMINAR"
        autoCapitalize="characters"
        autoCorrect={false}
        value={typed.confirmation}
        onChangeText={(text) => type({ confirmation: text.toUpperCase() })}
      />
      <Failure text={error} />
      <Button
        large
        kind="danger"
        label={busy ? 'Eliminando…' : 'Eliminar definitivamente'}
        waiting={busy}
        disabled={busy || typed.confirmation !== 'ELIMINAR'}
        onPress={submitDeletion}
      />
    </>
  );
}

function Failure({ text }: { text: string }) {
  const { styles } = useThemed(sheet);
  if (!text) return null;
  return (
    <Text {...ANNOUNCED_ERROR} style={styles.failure}>
      {text}
    </Text>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  failure: { ...texts.label, color: c.danger },
}));
