import { useNavigation, useRouter } from 'expo-router';
import { useEffect, useState } from 'react';
import { type FieldErrors, useForm, useWatch } from 'react-hook-form';

import { checkedBy } from '@/core/forms/form';
import { useAuth } from '@/core/session/AuthProvider';
import { getPreferredMode } from '@/core/session/preferredMode';
import { messageOf, useAction } from '@/core/tools/useAction';
import { useClearOnReconnect } from '@/core/tools/useClearOnReconnect';
import { links } from '@/device/links';
import type { LegalConsent } from '@/domain/legal';
import { inferVenezuelanState } from '@/domain/venezuelanPlaces';

import { cleanEmail, codeError } from './formRules';
import {
  forgetPendingRegistration,
  keepPendingRegistration,
  newRegistrationKey,
  readPendingRegistration,
} from './pendingRegistration';
import {
  EMPTY_REGISTRATION,
  registrationBody,
  registrationErrors,
  type RegistrationForm,
} from './registrationRules';

export type RegistrationStep = 'data' | 'code';

export function useRegistration() {
  const { register, verify } = useAuth();
  const router = useRouter();
  const screen = useNavigation();
  const { busy, run } = useAction();
  const [step, setStep] = useState<RegistrationStep>('data');
  const dataForm = useForm({
    defaultValues: EMPTY_REGISTRATION,
    ...checkedBy(registrationErrors),
  });
  const codeForm = useForm({
    defaultValues: { code: '' },
    ...checkedBy(({ code }: { code: string }) => ({ code: codeError(code) })),
  });
  const email = cleanEmail(useWatch({ control: dataForm.control, name: 'email' }));
  const [selectedState, setSelectedState] = useState('');
  /** Whether the city is typed in because it isn't in the list. */
  const [isCityTyped, setIsCityTyped] = useState(false);
  const [key, setKey] = useState(newRegistrationKey);
  const [consent, setConsent] = useState<LegalConsent | null>(null);
  const [notice, setNotice] = useState('');
  useClearOnReconnect(notice, () => setNotice(''));

  const { reset } = dataForm;
  useEffect(() => {
    let isOpen = true;
    void readPendingRegistration().then((pending) => {
      if (!pending || !isOpen) return;
      const { key: sentKey, ...data } = pending;
      const state = inferVenezuelanState(pending.city);
      reset({ ...EMPTY_REGISTRATION, ...data });
      if (sentKey) setKey(sentKey);
      setSelectedState(state);
      setIsCityTyped(pending.city !== '' && state === '');
      setStep('code');
      setNotice('Tu registro quedó pendiente. Escribe el código enviado a tu correo.');
    });
    return () => {
      isOpen = false;
    };
  }, [reset]);

  /** Shows the failure in the notice, or else the text that the action returns. */
  const attempt = (action: () => Promise<string>, unknownFailure: string) =>
    run(async () => {
      setNotice('');
      setNotice(await action().catch((failure) => messageOf(failure, unknownFailure)));
    });

  function tellProblems({ city }: FieldErrors<RegistrationForm>) {
    setNotice(city ? 'Selecciona una ciudad de Venezuela o escribe tu localidad.' : '');
  }

  async function sendCode(data: RegistrationForm, accepted: LegalConsent) {
    await register({ ...registrationBody(data, accepted), key });
    // The code was sent, so a failure to store this doesn't matter.
    await keepPendingRegistration({ ...data, key }).catch(() => undefined);
  }

  const requestCode = dataForm.handleSubmit((data) => {
    if (!consent) {
      setNotice('Marca que aceptas los términos de pasajero antes de solicitar tu código.');
      return undefined;
    }
    return attempt(async () => {
      await sendCode(data, consent);
      reset(data); // drops what was typed meanwhile, since it wasn't sent
      codeForm.reset();
      setStep('code');
      return 'Te enviamos un código de seis dígitos. Revisa también la carpeta de correo no deseado.';
    }, 'No pudimos completar el registro.');
  }, tellProblems);

  const confirmCode = codeForm.handleSubmit(({ code }) =>
    attempt(async () => {
      await verify(email, code, key);
      await forgetPendingRegistration();
      const mode = await getPreferredMode().catch(() => null);
      // If the user has gone back to the sign-in screen, that screen opens the next one.
      if (screen.isFocused()) {
        router.replace(mode === 'driver' ? '/application' : '/passenger/(tabs)');
      }
      return '';
    }, 'No pudimos completar el registro.'),
  );

  const resend = dataForm.handleSubmit(
    (data) => {
      if (!consent) {
        setStep('data');
        setNotice('Para reenviar el registro, revisa los datos y marca la aceptación vigente.');
        return undefined;
      }
      return attempt(async () => {
        await sendCode(data, consent);
        return 'Enviamos un código nuevo a tu correo.';
      }, 'No pudimos reenviar el código.');
    },
    (errors) => {
      setStep('data');
      tellProblems(errors);
    },
  );

  return {
    busy,
    step,
    dataForm,
    codeForm,
    email,
    notice,
    clearNotice: () => setNotice(''),
    /** On the code step, only failures ("No pudimos …") count as errors. */
    isNoticeBad: step === 'data' || notice.toLowerCase().includes('pudimos'),
    selectedState,
    isCityTyped,
    chooseCity(state: string, city: string, isTyped: boolean) {
      setSelectedState(state);
      setIsCityTyped(isTyped);
      dataForm.setValue('city', city);
      dataForm.clearErrors('city');
      setNotice('');
    },
    isAccepted: consent !== null,
    setConsent,
    submit: () => void (step === 'data' ? requestCode() : confirmCode()),
    resend: () => void resend(),
    changeData() {
      void forgetPendingRegistration();
      setStep('data');
      setNotice('');
      dataForm.clearErrors();
      codeForm.clearErrors();
    },
    /** `name` describes the page in the message when it can't be opened. */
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
