import { useLocalSearchParams, useNavigation, useRouter } from 'expo-router';
import { useState } from 'react';
import { useForm } from 'react-hook-form';

import { tell } from '@/core/api/tell';
import { checkedBy, type Problems } from '@/core/forms/form';
import { useAction } from '@/core/tools/useAction';
import { KeltoAlert } from '@/passenger/kit/dialogs/KeltoAlert';
import { type RouteParam, textParam } from '@/passenger/kit/routeParams';

import { cleanEmail, codeError, isEmail, PASSWORD_LENGTH } from './formRules';

const send = <Answer>(path: string, body: object) => tell<Answer>(path, body, { once: true });

interface Recovery {
  email: string;
  code: string;
  password: string;
}

type Step = 'email' | 'reset';

/** Only the first problem, since the page has a single place for it. */
function recoveryError(step: Step, { email, code, password }: Recovery): Problems<Recovery> {
  if (!isEmail(cleanEmail(email))) return { email: 'Escribe un correo electrónico válido.' };
  if (step === 'email') return {};
  const wrongCode = codeError(code);
  if (wrongCode) return { code: wrongCode };
  return password.length < PASSWORD_LENGTH
    ? { password: 'La nueva contraseña debe tener al menos seis caracteres.' }
    : {};
}

export function useForgotPassword() {
  const params = useLocalSearchParams<{ email?: RouteParam }>();
  const router = useRouter();
  const screen = useNavigation();
  const { busy, error, setError, run } = useAction();
  const [step, setStep] = useState<Step>('email');
  const form = useForm<Recovery>({
    defaultValues: { email: textParam(params.email), code: '', password: '' },
    ...checkedBy((recovery) => recoveryError(step, recovery)),
  });

  async function requestCode(recovery: Recovery) {
    await send('/auth/forgot-password', { email: cleanEmail(recovery.email) });
    form.reset(recovery); // drops an address typed meanwhile: no code was sent to it
    setStep('reset');
  }

  async function changePassword({ email: typed, code, password }: Recovery) {
    const email = cleanEmail(typed);
    const body = { email, code, password };
    const answer = await send<{ email?: string } | null>('/auth/reset-password', body);
    // Don't navigate if the user has left this screen meanwhile.
    if (screen.isFocused()) router.replace('/passenger/login');
    // If the e-mail address was changed in the last seven days, the new password also gives the
    // account its former address back.
    if (answer?.email && answer.email !== email) {
      KeltoAlert.alert(
        'Tu cuenta volvió a su correo anterior',
        `Entra con ${answer.email} y tu contraseña nueva.`,
      );
    }
  }

  const submit = form.handleSubmit((recovery) =>
    run(
      () => (step === 'email' ? requestCode(recovery) : changePassword(recovery)),
      'No pudimos completar la solicitud.',
    ),
  );

  const [problem] = Object.values(form.formState.errors);
  return {
    step,
    busy,
    form,
    error: problem?.message ?? error,
    /** Removes the message as soon as something else is typed. */
    clearError() {
      form.clearErrors();
      setError('');
    },
    submit: () => void submit(),
  };
}
