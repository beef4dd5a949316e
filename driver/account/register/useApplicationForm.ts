import { useNavigation, useRouter } from 'expo-router';
import { useEffect, useEffectEvent, useRef, useState } from 'react';

import { read } from '@/core/api/read';
import { useAuth } from '@/core/session/AuthProvider';
import { createNewest } from '@/core/tools/newest';
import { messageOf, useAction } from '@/core/tools/useAction';
import { mediaUrl } from '@/core/ui/mediaUrl';
import type { DocumentKind } from '@/domain/drivers';
import type { LegalConsent } from '@/domain/legal';

import {
  APPLICATION,
  isApproved,
  isWaiting,
  type KnownApplication,
  refreshAccount,
} from '../knownApplication';
import { addressesOf, deleteDraft, type Draft, keepDraftWhileAway } from './draft';
import {
  APPLICATION_STEPS,
  type DriverApplicationForm,
  filledForm,
  hasOtherHolder,
  holderOf,
  isCityTyped as hasTypedCity,
  REVIEW_STEP,
  stepProblem,
} from './form';
import { choosePhoto, knownPhotos, smallPhoto } from './photos';
import {
  acceptDriverTerms,
  checkDriverTerms,
  getDriverTermsConsent,
  refusalOf,
  sendApplication,
  storeAccountPhoto,
  submissionOf,
} from './submission';

/** Whether the account has accepted the driver's terms. */
export type DriverTermsState = 'checking' | 'accepted' | 'required' | 'error';

const NEEDS_TERMS = 'Primero lee y acepta los términos de conductor para enviar tu postulación.';
const OLD_TERMS =
  'La aceptación legal no está vigente para esta solicitud. Lee y acepta los términos de conductor para continuar.';

/** The state of the application form: its fields and photos, the steps, and sending it. */
export function useApplicationForm(
  application: KnownApplication,
  isCorrection: boolean,
  draft: Draft | null,
) {
  const router = useRouter();
  const navigation = useNavigation();
  const { user, updateUser } = useAuth();
  const [form, setForm] = useState(() => draft?.form ?? filledForm(application, user ?? {}));
  const [isCityTyped, setIsCityTyped] = useState(() => hasTypedCity(form));
  const [isHolderTyped, setIsHolderTyped] = useState(() => hasOtherHolder(form, application));
  const [photos, setPhotos] = useState(() => knownPhotos(application, draft?.photos));
  /**
   * The kinds of photos that are being shrunk. A kind appears twice if the applicant has already
   * replaced the photo.
   */
  const [shrinking, setShrinking] = useState<readonly DocumentKind[]>([]);
  /** The last photo chosen for each kind. */
  const [chosen] = useState(() => new Map<DocumentKind, string>());
  /** The kind of photo that the applicant is choosing. */
  const choosing = useRef<DocumentKind | null>(null);
  // Only `next` opens the review, because it also prepares it.
  const [step, setStep] = useState(() => Math.min(draft?.step ?? 0, REVIEW_STEP - 1));
  const [problem, setProblem] = useState('');
  const [terms, setTerms] = useState<DriverTermsState>('checking');
  const [isConsentOpen, setIsConsentOpen] = useState(false);
  const [termChecks] = useState(createNewest);
  const { busy, run } = useAction();
  const accountPhoto = mediaUrl(application.prefill?.avatarUrl || user?.avatarUrl);

  const problemOf = (index: number) =>
    stepProblem(index, form, { photos, hasAccountPhoto: accountPhoto !== '' });

  // False once the form is closed, for example after signing out. The remaining steps must stop
  // then, since they would use another account.
  const isOpen = useRef(true);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);

  function leaveFor(path: '/home' | '/application') {
    // The applicant may have gone to another app before the answer came.
    void deleteDraft();
    if (isOpen.current && navigation.isFocused()) router.replace(path);
  }

  async function checkTerms() {
    const isNewest = termChecks.start();
    setTerms('checking');
    const found = await checkDriverTerms().then(
      (isAccepted) => (isAccepted ? 'accepted' : 'required'),
      () => 'error' as const,
    );
    if (isNewest()) setTerms(found);
  }

  function knowTerms(state: DriverTermsState) {
    termChecks.drop();
    setTerms(state);
  }

  function askForTerms(text: string) {
    knowTerms('required');
    setProblem(text);
    setIsConsentOpen(true);
  }

  async function enterHome() {
    await refreshAccount(user?.id, updateUser);
    leaveFor('/home');
  }

  /**
   * Checks whether an earlier attempt has arrived or was even approved, and leaves the form if so.
   * Without an answer, sending goes on.
   */
  async function isSettled(): Promise<boolean> {
    const now = await read<KnownApplication | null>(APPLICATION).catch(() => null);
    if (!now) return false;
    if (isApproved(now)) await enterHome();
    else if (isWaiting(now)) leaveFor('/application');
    else return false;
    return true;
  }

  async function send() {
    // A restored form may lack photos of earlier steps.
    const incomplete = APPLICATION_STEPS.findIndex((_, index) => problemOf(index));
    if (incomplete >= 0) {
      setStep(incomplete);
      setProblem(problemOf(incomplete));
      return;
    }
    if (await isSettled()) return;
    const consent = await getDriverTermsConsent();
    if (!consent) {
      askForTerms(NEEDS_TERMS);
      return;
    }
    knowTerms('accepted');
    const face = photos.PROFILE_PHOTO;
    if (face?.imageBase64 && isOpen.current) {
      await updateUser({ avatarUrl: await storeAccountPhoto(face, user?.avatarUrl) });
    }
    if (!isOpen.current) return;
    await sendApplication(submissionOf(form, { consent, photos, isCorrection }), isCorrection);
    leaveFor('/application');
  }

  async function tellFailure(failure: unknown) {
    const refusal = refusalOf(failure);
    if (refusal === 'terms') askForTerms(OLD_TERMS);
    else if (refusal === 'driver') {
      if (!(await isSettled())) leaveFor('/application');
    } else setProblem(messageOf(failure, 'No pudimos enviar tu postulación.'));
  }

  async function pickPhoto(kind: DocumentKind) {
    setProblem('');
    choosing.current = kind;
    try {
      // Don't show the spinner yet: older browsers never report that the user closed the picker
      // without choosing.
      const uri = await choosePhoto(currentDraft()).finally(() => {
        choosing.current = null;
      });
      if (uri) await takePhoto(kind, uri);
    } catch (failure) {
      setProblem(messageOf(failure));
    }
  }

  async function takePhoto(kind: DocumentKind, uri: string) {
    chosen.set(kind, uri);
    setShrinking((now) => [...now, kind]);
    try {
      const photo = await smallPhoto(uri);
      // Ignore a large photo that is ready only after the one that replaced it.
      if (chosen.get(kind) === uri) setPhotos((now) => ({ ...now, [kind]: photo }));
    } finally {
      setShrinking((now) => now.filter((_, index) => index !== now.indexOf(kind)));
    }
  }

  const takeDraft = useEffectEvent(() => {
    for (const [kind, uri] of Object.entries(draft?.photos ?? {})) {
      // Android may have deleted the photo meanwhile. Then the applicant has to choose it again.
      if (uri) takePhoto(kind as DocumentKind, uri).catch(() => undefined);
    }
  });
  useEffect(() => takeDraft(), []);

  const currentDraft = (): Draft => ({
    accountId: user?.id,
    status: application.status,
    form,
    step,
    kind: choosing.current,
    photos: addressesOf(
      photos,
      Object.fromEntries(shrinking.map((kind) => [kind, chosen.get(kind)])),
    ),
  });
  // The photos come from the gallery, so most applicants leave the app to take them.
  const draftNow = useEffectEvent(currentDraft);
  useEffect(() => keepDraftWhileAway(() => draftNow()), []);

  const change = (patch: Partial<DriverApplicationForm>) =>
    setForm((now) => ({ ...now, ...patch }));

  return {
    form,
    change,
    /** The props of a text field. */
    field: (name: keyof DriverApplicationForm) => ({
      value: form[name],
      onChangeText(text: string) {
        change({ [name]: text });
        if (name === 'payoutDocumentId') setIsHolderTyped(text.trim() !== '');
      },
    }),
    /** Changes what is chosen from a list, and clears the error message. */
    choose(patch: Partial<DriverApplicationForm>) {
      change(patch);
      setProblem('');
    },
    chooseState(state: string) {
      if (state !== form.state) {
        change({ state, city: '' });
        setIsCityTyped(false);
      }
      setProblem('');
    },
    /** Null means that the applicant types the city. */
    chooseCity(city: string | null) {
      change({ city: city ?? '' });
      setIsCityTyped(city === null);
      setProblem('');
    },
    isCityTyped,
    accountPhoto,
    /** The props of the card for one photo. */
    photo: (kind: DocumentKind) => ({
      photo: photos[kind],
      busy: shrinking.includes(kind),
      onPress: () => void pickPhoto(kind),
    }),
    step,
    /**
     * Whether a photo is still being shrunk. Until it's ready, the application would be sent with
     * the previous one.
     */
    isShrinking: shrinking.length > 0,
    problem,
    busy,
    isCorrection,
    next() {
      const found = problemOf(step);
      setProblem(found);
      if (found || step === REVIEW_STEP) return;
      // Fill the gaps in the payout details at each step, so that the payout step and the review
      // show what will be sent.
      change(holderOf(isHolderTyped ? form : { ...form, payoutDocumentId: '' }));
      setStep(step + 1);
      if (step + 1 === REVIEW_STEP) void checkTerms();
    },
    back() {
      if (busy) return;
      setProblem('');
      if (step > 0) setStep(step - 1);
      else router.dismissTo('/application');
    },
    submit: () =>
      run(async () => {
        setProblem('');
        await send().catch(tellFailure);
      }),
    terms,
    isConsentOpen,
    openConsent: () => setIsConsentOpen(true),
    closeConsent: () => setIsConsentOpen(false),
    async acceptTerms(consent: LegalConsent) {
      await acceptDriverTerms(consent);
      knowTerms('accepted');
      setProblem('');
      setIsConsentOpen(false);
    },
  };
}

export type ApplicationFormState = ReturnType<typeof useApplicationForm>;
