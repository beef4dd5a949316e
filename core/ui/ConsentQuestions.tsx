import { useEffect, useState } from 'react';

import { tell } from '@/core/api/tell';
import { takeConsentQuestions } from '@/core/session/terms';
import type { TermsType } from '@/domain/legal';

import { LegalConsentModal } from './LegalConsentModal';

interface Question {
  type: TermsType;
  settle(accepted: boolean): void;
}

/**
 * Asks the user to accept new terms in the middle of an action, on any screen (see `withTerms`).
 */
export function ConsentQuestions() {
  const [question, setQuestion] = useState<Question | null>(null);
  const [open, setOpen] = useState<Question | null>(null);

  useEffect(() => {
    let last: Question | null = null;
    return takeConsentQuestions(
      (type) =>
        new Promise((settle) => {
          last?.settle(false);
          last = { type, settle };
          setQuestion(last);
          setOpen(last);
        }),
    );
  }, []);

  if (!question) return null;
  const answer = (accepted: boolean) => {
    // If this answer is late, leave the next question open. Otherwise, that one would never be
    // answered.
    setOpen((now) => (now === question ? null : now));
    question.settle(accepted);
  };
  return (
    <LegalConsentModal
      visible={open !== null}
      type={question.type}
      onClose={() => answer(false)}
      onAccept={async (consent) => {
        await tell('/legal/accept', consent, { once: true });
        answer(true);
      }}
    />
  );
}
