import { useEffect, useState } from 'react';

import { tell } from '@/core/api/tell';
import { takeConsentQuestions } from '@/core/session/terms';
import type { TermsType } from '@/domain/legal';

import { LegalConsentModal } from './LegalConsentModal';

interface Question {
  type: TermsType;
  settle(accepted: boolean): void;
}

/** Asks for new terms in the middle of an action, wherever it happens (`withTerms`). */
export function ConsentQuestions() {
  const [question, setQuestion] = useState<Question | null>(null);
  const [isOpen, setIsOpen] = useState(false);

  useEffect(() => {
    let last: Question | null = null;
    return takeConsentQuestions(
      (type) =>
        new Promise((settle) => {
          last?.settle(false);
          last = { type, settle };
          setQuestion(last);
          setIsOpen(true);
        }),
    );
  }, []);

  if (!question) return null;
  const answer = (accepted: boolean) => {
    setIsOpen(false);
    question.settle(accepted);
  };
  return (
    <LegalConsentModal
      visible={isOpen}
      type={question.type}
      onClose={() => answer(false)}
      onAccept={async (consent) => {
        await tell('/legal/accept', consent, { once: true });
        answer(true);
      }}
    />
  );
}
