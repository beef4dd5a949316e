import { useLocalSearchParams, useRouter } from 'expo-router';
import { useState } from 'react';

import { api } from '@/core/api/passengerApi';

import {
  cleanEmail,
  codeDigits,
  codeError,
  isEmail,
  messageOf,
  PASSWORD_LENGTH,
} from './formRules';
import { useSingleAction } from './useSingleAction';

const send = (path: string, body: object) =>
  api(path, { method: 'POST', body: JSON.stringify(body), retry: false });

export function useForgotPassword() {
  const params = useLocalSearchParams<{ email?: string }>();
  const router = useRouter();
  const { busy, run } = useSingleAction();
  const [step, setStep] = useState<'email' | 'reset'>('email');
  const [email, setEmail] = useState(params.email ?? '');
  const [code, setCode] = useState('');
  const [password, setPassword] = useState('');
  const [error, setError] = useState('');

  /** The notice of a failure goes as soon as somebody mends something. */
  const change = (set: (text: string) => void) => (text: string) => {
    set(text);
    setError('');
  };

  function problem(): string | undefined {
    if (!isEmail(cleanEmail(email))) return 'Escribe un correo electrónico válido.';
    if (step === 'email') return undefined;
    const tooShort = 'La nueva contraseña debe tener al menos seis caracteres.';
    return codeError(code) ?? (password.length < PASSWORD_LENGTH ? tooShort : undefined);
  }

  async function requestCode() {
    await send('/auth/forgot-password', { email: cleanEmail(email) });
    setEmail(email); // what was typed meanwhile has got no code
    setStep('reset');
  }

  async function reset() {
    await send('/auth/reset-password', { email: cleanEmail(email), code, password });
    router.replace('/passenger/login');
  }

  function submit() {
    const found = problem();
    setError(found ?? '');
    if (found) return;
    void run(() =>
      (step === 'email' ? requestCode() : reset()).catch((failure) =>
        setError(messageOf(failure, 'No pudimos completar la solicitud.')),
      ),
    );
  }

  return {
    step,
    busy,
    error,
    email,
    changeEmail: change(setEmail),
    code,
    changeCode: change((text) => setCode(codeDigits(text))),
    password,
    changePassword: change(setPassword),
    submit,
  };
}
