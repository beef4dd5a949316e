export type TermsType = 'DRIVER_TERMS' | 'PASSENGER_TERMS';
export type LegalDocumentType = TermsType | 'PRIVACY_POLICY';

export interface LegalDocument {
  type: LegalDocumentType;
  title: string;
  version: string;
  text: string;
  sha256: string;
}

/** Which version of the terms a user accepted. */
export interface LegalConsent {
  type: TermsType;
  version: string;
  sha256: string;
  accepted: true;
}
