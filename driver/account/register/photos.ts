import { pictures } from '@/device/pictures';
import { DOCUMENT_KINDS } from '@/domain/driverApplication';
import type { DocumentKind } from '@/domain/drivers';

import type { KnownApplication } from '../knownApplication';

/** One photo of the application. */
export interface ApplicationDocument {
  previewUri: string;
  /** Empty for a photo that the service has already. */
  imageBase64: string;
  mimeType: 'image/jpeg';
}

export type Photos = Partial<Record<DocumentKind, ApplicationDocument>>;

/** Those that the service has. */
export function knownPhotos({ prefill, application }: KnownApplication): Photos {
  const photos: Photos = {};
  for (const kind of DOCUMENT_KINDS) {
    const own = kind === 'PROFILE_PHOTO' ? prefill?.avatarUrl : null;
    const address = own || application?.documents?.[kind];
    if (address) {
      photos[kind] = { previewUri: String(address), imageBase64: '', mimeType: 'image/jpeg' };
    }
  }
  return photos;
}

/** What is still to be sent. On a first application the account's own photo serves as the profile's. */
export const newPhotos = (photos: Photos, isCorrection: boolean) =>
  Object.fromEntries(
    DOCUMENT_KINDS.flatMap((kind) => {
      const photo = photos[kind];
      if (!photo?.imageBase64 || (kind === 'PROFILE_PHOTO' && !isCorrection)) return [];
      const { imageBase64, mimeType } = photo;
      return [[kind, { imageBase64, mimeType }]];
    }),
  );

/** Characters of base64: above the first a photo is made smaller still, above the second it is refused. */
const COMFORTABLE_LENGTH = 270_000;
const LONGEST = 278_000;

const TOO_HEAVY =
  'La imagen sigue siendo demasiado pesada. Elige otra fotografía con menor resolución.';

/** The address of a photo of the gallery; "" when the user went back. */
export async function choosePhoto(): Promise<string> {
  const { granted } = await pictures.requestPermission('library');
  if (!granted) throw new Error('Permite acceso a tus fotos para adjuntar los documentos.');
  return (await pictures.choose('library', { whole: true })) ?? '';
}

/** Small enough to travel with six others. */
export const smallPhoto = (uri: string): Promise<ApplicationDocument> =>
  shrunk(uri).catch(() => {
    throw new Error(TOO_HEAVY);
  });

async function shrunk(uri: string): Promise<ApplicationDocument> {
  const first = await pictures.wholeJpeg(uri, { width: 640, quality: 0.34 });
  const isComfortable = first.base64 && first.base64.length <= COMFORTABLE_LENGTH;
  const jpeg = isComfortable ? first : await pictures.wholeJpeg(uri, { width: 480, quality: 0.22 });
  if (!jpeg.base64 || jpeg.base64.length > LONGEST) throw new Error(TOO_HEAVY);
  return { previewUri: jpeg.uri, imageBase64: jpeg.base64, mimeType: 'image/jpeg' };
}
