import { read } from '@/core/api/read';
import type { LegalDocument, LegalDocumentType } from '@/domain/legal';

export async function loadLegalDocument(type: LegalDocumentType): Promise<LegalDocument> {
  const document = await read<LegalDocument | null>(`/legal/documents/${type}`);
  if (document?.type !== type || !document.version || !document.sha256 || !document.text) {
    throw new Error('No pudimos cargar el documento completo.');
  }
  return document;
}
