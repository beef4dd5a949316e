import { read } from '@/core/api/read';

export type TermsType = 'DRIVER_TERMS' | 'PASSENGER_TERMS';
export type LegalDocumentType = TermsType | 'PRIVACY_POLICY';

export interface LegalDocument {
  type: LegalDocumentType;
  title?: string;
  version: string;
  sha256: string;
  text: string;
}

/** What the user accepted: the terms as they stood at that moment. */
export interface LegalConsent {
  type: TermsType;
  version: string;
  sha256: string;
  accepted: true;
}

export async function loadLegalDocument(type: LegalDocumentType): Promise<LegalDocument> {
  const document = await read<LegalDocument | null>(`/legal/documents/${type}`);
  if (document?.type !== type || !document.version || !document.sha256 || !document.text) {
    throw new Error('No pudimos cargar el documento completo.');
  }
  return document;
}
