import { useRouter } from 'expo-router';
import { useEffect, useState } from 'react';

import { useAuth } from '@/core/session/AuthProvider';
import { getPreferredMode } from '@/core/session/preferredMode';
import type { LegalConsent } from '@/core/ui/legalDocument';
import { links } from '@/device/links';
import { inferVenezuelanState } from '@/domain/venezuelanPlaces';

import { cleanEmail, codeDigits, codeError, messageOf } from './formRules';
import {
  forgetPendingRegistration,
  keepPendingRegistration,
  readPendingRegistration,
} from './pendingRegistration';
import {
  EMPTY_REGISTRATION,
  type ErrorField,
  invitationCode,
  type Registration,
  registrationBody,
  type RegistrationErrors,
  registrationErrors,
} from './registrationRules';
import { useSingleAction } from './useSingleAction';

export type RegistrationStep = 'data' | 'code';

export function useRegistration() {
  const { register, verify } = useAuth();
  const router = useRouter();
  const { busy, run } = useSingleAction();
  const [step, setStep] = useState<RegistrationStep>('data');
  const [form, setForm] = useState(EMPTY_REGISTRATION);
  const [repeated, setRepeated] = useState('');
  const [selectedState, setSelectedState] = useState('');
  /** The city is typed in, because the list lacks it. */
  const [isCityTyped, setIsCityTyped] = useState(false);
  const [consent, setConsent] = useState<LegalConsent | null>(null);
  const [code, setCode] = useState('');
  const [errors, setErrors] = useState<RegistrationErrors>({});
  const [notice, setNotice] = useState('');
  /** What to mend first; a new object each time that the data were refused. */
  const [refusal, setRefusal] = useState<{ field: ErrorField } | null>(null);
  const email = cleanEmail(form.email);

  useEffect(() => {
    let isOpen = true;
    void readPendingRegistration().then((pending) => {
      if (!pending || !isOpen) return;
      const state = inferVenezuelanState(pending.city);
      setForm({ ...pending, password: '' });
      setSelectedState(state);
      setIsCityTyped(pending.city !== '' && state === '');
      setStep('code');
      setNotice('Tu registro quedó pendiente. Escribe el código enviado a tu correo.');
    });
    return () => {
      isOpen = false;
    };
  }, []);

  function change(field: keyof Registration, value: string) {
    setForm((current) => ({ ...current, [field]: value }));
    setErrors((current) => ({ ...current, [field]: undefined }));
    setNotice('');
  }

  function isComplete(): boolean {
    const found = registrationErrors(form, repeated);
    setErrors(found);
    setNotice(found.city ? 'Selecciona una ciudad de Venezuela o escribe tu localidad.' : '');
    const [field] = Object.keys(found) as ErrorField[];
    setRefusal(field ? { field } : null);
    return !field;
  }

  const attempt = (action: () => Promise<void>, unknownFailure: string) =>
    run(async () => {
      setNotice('');
      try {
        await action();
      } catch (failure) {
        setNotice(messageOf(failure, unknownFailure));
      }
    });

  function requestCode() {
    if (!isComplete()) return;
    if (!consent) {
      setNotice('Marca que aceptas los términos de pasajero antes de solicitar tu código.');
      return;
    }
    void attempt(async () => {
      await register(registrationBody(form, consent));
      // The code is on its way, whether or not the phone can remember that.
      await keepPendingRegistration(form).catch(() => undefined);
      setForm(form); // what was typed meanwhile was not sent
      setCode('');
      setErrors({});
      setStep('code');
      setNotice(
        'Te enviamos un código de seis dígitos. Revisa también la carpeta de correo no deseado.',
      );
    }, 'No pudimos completar el registro.');
  }

  function confirmCode() {
    const error = codeError(code);
    if (error) {
      setErrors({ code: error });
      return;
    }
    void attempt(async () => {
      await verify(email, code);
      await forgetPendingRegistration();
      const mode = await getPreferredMode().catch(() => null);
      router.replace(mode === 'driver' ? '/application' : '/passenger/(tabs)');
    }, 'No pudimos completar el registro.');
  }

  function resend() {
    if (!isComplete()) {
      setStep('data');
      return;
    }
    if (!consent) {
      setStep('data');
      setNotice('Para reenviar el registro, revisa los datos y marca la aceptación vigente.');
      return;
    }
    void attempt(async () => {
      await register(registrationBody(form, consent));
      setNotice('Enviamos un código nuevo a tu correo.');
    }, 'No pudimos reenviar el código.');
  }

  return {
    busy,
    step,
    errors,
    refusal,
    notice,
    clearNotice: () => setNotice(''),
    /** The service words its refusals of a code that way; the rest of that step is news. */
    isNoticeBad: step === 'data' || notice.toLowerCase().includes('pudimos'),
    form,
    email,
    change,
    changeReferral: (text: string) => change('referralCode', invitationCode(text)),
    repeated,
    changeRepeated(text: string) {
      setRepeated(text);
      setErrors((current) => ({ ...current, confirmPassword: undefined }));
    },
    selectedState,
    isCityTyped,
    chooseCity(state: string, city: string, isTyped: boolean) {
      setSelectedState(state);
      setIsCityTyped(isTyped);
      change('city', city);
    },
    isAccepted: consent !== null,
    setConsent,
    code,
    changeCode(text: string) {
      setCode(codeDigits(text));
      if (errors.code) setErrors({});
    },
    submit: step === 'data' ? requestCode : confirmCode,
    resend,
    changeData() {
      void forgetPendingRegistration();
      setStep('data');
      setNotice('');
      setErrors({});
    },
    /** `name` is how the passenger hears of the page when it doesn't open. */
    async openPublicPage(url: string, name: string) {
      try {
        if (!url) throw new Error('This build has no address for the page.');
        await links.open(url);
      } catch {
        setNotice(`No se pudo abrir ${name}.`);
      }
    },
  };
}

export type RegistrationState = ReturnType<typeof useRegistration>;
