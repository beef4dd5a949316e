import type { DocumentKind } from '@/domain/drivers';

/** One photo of the application. */
export interface ApplicationDocument {
  previewUri: string;
  /** Empty for a photo that the service already has. */
  imageBase64: string;
  mimeType: 'image/jpeg';
}

export type Photos = Partial<Record<DocumentKind, ApplicationDocument>>;
