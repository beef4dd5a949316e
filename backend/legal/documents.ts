import { createHash } from 'node:crypto';

import type { LegalConsent, LegalDocument, LegalDocumentType, TermsType } from '@/domain/legal';

import { Refusal, notNow } from '../refusal';
import type { Journal } from '../store/journal';
import { Records } from '../store/records';
import { DRIVER_TERMS } from './driverTerms';
import { PASSENGER_TERMS } from './passengerTerms';
import { PRIVACY_POLICY } from './privacyPolicy';

interface Edition {
  id: LegalDocumentType;
  edition: number;
}

const FIRST_EDITION: Omit<Edition, 'id'> = { edition: 1 };

interface Text {
  title: string;
  text: string;
  /**
   * Increase this with each change of the text. Everybody is then asked to accept new terms, but
   * not a new privacy policy.
   */
  revision: number;
}

const TEXTS: Record<LegalDocumentType, Text> = {
  DRIVER_TERMS: {
    title: 'Términos y condiciones para conductores',
    text: DRIVER_TERMS,
    revision: 1,
  },
  PASSENGER_TERMS: {
    title: 'Términos y condiciones para pasajeros',
    text: PASSENGER_TERMS,
    revision: 6,
  },
  PRIVACY_POLICY: { title: 'Política de privacidad', text: PRIVACY_POLICY, revision: 6 },
};

/** The current legal documents. */
export class LegalDocuments {
  readonly editions: Records<Edition>;

  constructor(journal: Journal) {
    this.editions = new Records('legal-edition', journal, FIRST_EDITION);
  }

  find(type: string): LegalDocument | undefined {
    if (!Object.hasOwn(TEXTS, type)) return undefined;
    return this.get(type as LegalDocumentType);
  }

  get(type: LegalDocumentType): LegalDocument {
    const { title, text: body } = TEXTS[type];
    const version = this.#version(type);
    const text = `${body.trim()}\n\nVersión ${version} de este documento.`;
    return { type, title, version, text, sha256: createHash('sha256').update(text).digest('hex') };
  }

  /** Starts a new version. Everybody has to accept new terms, but not a new privacy policy. */
  renew(type: LegalDocumentType): LegalDocument {
    this.editions.add({ id: type, edition: this.#edition(type) + 1 });
    return this.get(type);
  }

  clear(): void {
    this.editions.clear();
  }

  #edition(type: LegalDocumentType): number {
    return this.editions.get(type)?.edition ?? 1;
  }

  #version(type: LegalDocumentType): string {
    return `${this.#edition(type)}.${TEXTS[type].revision}`;
  }

  isCurrent(type: TermsType, consent: Omit<LegalConsent, 'accepted'>): boolean {
    const { version, sha256 } = this.get(type);
    return consent.type === type && consent.version === version && consent.sha256 === sha256;
  }

  /** The version that somebody accepts. Any but the current one is refused. */
  versionOf(type: TermsType, consent: Omit<LegalConsent, 'accepted'>): string {
    if (this.isCurrent(type, consent)) return consent.version;
    throw notNow('El documento cambió. Ábrelo de nuevo y acepta la versión vigente.');
  }

  hasAccepted(accepted: Partial<Record<TermsType, string>>, type: TermsType): boolean {
    return accepted[type] === this.#version(type);
  }

  /**
   * Call this first in actions that require the terms. It refuses with 428, and the app then opens
   * the document.
   */
  require(accepted: Partial<Record<TermsType, string>>, type: TermsType): void {
    if (!this.hasAccepted(accepted, type)) throw notAccepted();
  }
}

export const notAccepted = () =>
  new Refusal(428, 'Para continuar, lee y acepta los términos y condiciones vigentes.');
