import { pictures } from '@/device/pictures';
import { DOCUMENT_KINDS } from '@/domain/driverApplication';

import type { KnownApplication } from '../knownApplication';
import type { ApplicationDocument, Photos } from './documents';
import { deleteDraft, type Draft, storeDraft } from './draft';

/** The photos that the service already has, without those that the applicant has replaced. */
export function knownPhotos(
  { prefill, application }: KnownApplication,
  replaced: Draft['photos'] = {},
): Photos {
  const photos: Photos = {};
  for (const kind of DOCUMENT_KINDS) {
    const own = kind === 'PROFILE_PHOTO' ? prefill?.avatarUrl : null;
    const address = own || application?.documents?.[kind];
    if (address && !(kind in replaced)) {
      photos[kind] = { previewUri: String(address), imageBase64: '', mimeType: 'image/jpeg' };
    }
  }
  return photos;
}

/**
 * The photos still to send. A first application leaves out the profile photo, since the account's
 * own is used.
 */
export const newPhotos = (photos: Photos, isCorrection: boolean) =>
  Object.fromEntries(
    DOCUMENT_KINDS.flatMap((kind) => {
      const photo = photos[kind];
      if (!photo?.imageBase64 || (kind === 'PROFILE_PHOTO' && !isCorrection)) return [];
      const { imageBase64, mimeType } = photo;
      return [[kind, { imageBase64, mimeType }]];
    }),
  );

/**
 * Limits in base64 characters. A photo above the first is shrunk further. If it's still above the
 * second then, it is refused.
 */
const COMFORTABLE_LENGTH = 270_000;
const LONGEST = 278_000;

const TOO_HEAVY =
  'La imagen sigue siendo demasiado pesada. Elige otra fotografía con menor resolución.';

/**
 * Lets the applicant choose a photo from the gallery. Resolves to its address, or "" if they went
 * back. The system may end the app meanwhile, so this stores `draft` first.
 */
export async function choosePhoto(draft: Draft): Promise<string> {
  const { granted } = await pictures.requestPermission('library');
  if (!granted) throw new Error('Permite acceso a tus fotos para adjuntar los documentos.');
  await storeDraft(draft);
  try {
    return (await pictures.choose('library', { whole: true })) ?? '';
  } finally {
    await deleteDraft();
  }
}

/** Shrinks a photo, so that seven of them fit into one request. */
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
