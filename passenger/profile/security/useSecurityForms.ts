import { useState } from 'react';

import { tell } from '@/core/api/tell';
import { useAction } from '@/core/tools/useAction';
import { KeltoAlert } from '@/passenger/kit/dialogs/KeltoAlert';

import { useActionThatSignsOut } from './useActionThatSignsOut';

const EMPTY = { current: '', next: '', repeated: '', confirmation: '' };

export type SecurityForm = 'password' | 'delete';

/** The two forms that ask for the current password. */
export function useSecurityForms() {
  const [form, setForm] = useState<SecurityForm | null>(null);
  const [typed, setTyped] = useState(EMPTY);
  const { busy, error, setError, run } = useAction();
  const leave = useActionThatSignsOut();

  function submitPassword() {
    const { current: currentPassword, next: newPassword, repeated } = typed;
    if (newPassword.length < 8) {
      KeltoAlert.alert('Contraseña corta', 'Usa al menos 8 caracteres.');
      return;
    }
    if (repeated !== newPassword) {
      KeltoAlert.alert('No coinciden', 'Confirma la nueva contraseña.');
      return;
    }
    const change = () =>
      tell('/client/security/password', { currentPassword, newPassword }, { method: 'PUT' });
    void run(() =>
      leave(change, {
        title: 'Contraseña actualizada',
        message: 'Por seguridad debes iniciar sesión nuevamente.',
      }),
    );
  }

  function submitDeletion() {
    const { current: password, confirmation } = typed;
    if (confirmation !== 'ELIMINAR') return;
    const remove = () => tell('/client/account', { password, confirmation }, { method: 'DELETE' });
    void run(() =>
      leave(remove, {
        tone: 'danger',
        title: 'Cuenta eliminada',
        message: 'Tus datos personales fueron retirados de Kelto.',
        buttonText: 'Listo',
      }),
    );
  }

  return {
    form,
    open: setForm,
    close() {
      setForm(null);
      setTyped(EMPTY);
      setError('');
    },
    typed,
    type: (patch: Partial<typeof EMPTY>) => setTyped((now) => ({ ...now, ...patch })),
    busy,
    error,
    submitPassword,
    submitDeletion,
  };
}

export type SecurityForms = ReturnType<typeof useSecurityForms>;
