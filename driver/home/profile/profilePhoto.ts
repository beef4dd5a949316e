import { AccountLeft } from '@/core/api/account';
import { isRefusal } from '@/core/api/ambiguousFailure';
import { insist } from '@/core/api/insist';
import { read } from '@/core/api/read';
import { settled } from '@/core/api/settled';
import { tell } from '@/core/api/tell';
import { messageOf } from '@/core/tools/useAction';
import { within } from '@/core/tools/within';
import { pictures } from '@/device/pictures';
import type { ClientProfile } from '@/domain/passengers';
import type { DriverProfile } from '@/driver/home/driverProfile';

import { absoluteDriverPhotoUrl, driverPhotoUrl, isOwnPicture } from './photoAddress';

/** Both modes of the account have one photo. It is saved for the driver first. */

const DRIVER_PHOTO = '/driver/profile/photo';
const PASSENGER_PHOTO = '/client/profile/avatar';

/**
 * In base64 characters. Above the first limit, a photo is reduced again; above the second, it is
 * refused.
 */
const COMFORTABLE_LENGTH = 900_000;
const LONGEST = 950_000;

export interface AvatarUpload {
  /** Without a "data:" prefix. */
  imageBase64: string;
  mimeType: string;
}

/** Makes a picture small enough to be sent in a call. */
export async function compressNativeProfilePhoto(uri: string) {
  const first = await pictures.squareJpeg(uri, { size: 720, quality: 0.72 });
  const isComfortable = first.base64.length <= COMFORTABLE_LENGTH;
  const jpeg =
    !first.base64 || isComfortable
      ? first
      : await pictures.squareJpeg(first.uri, { size: 640, quality: 0.55 });
  if (!jpeg.base64) throw new Error('No pudimos comprimir la foto.');
  return { base64: jpeg.base64, mimeType: 'image/jpeg', previewUri: jpeg.uri };
}

export interface UploadedPhoto {
  /** For the session, from which other screens read it. */
  address: string;
  /** The same picture under an address that no cache knows yet. */
  freshAddress: string;
  isMirrored: boolean;
}

/** A photo takes a while on a weak connection. After this time, it won't arrive any more. */
const UPLOAD_MS = 45_000;
const LOOK_MS = 8000;

type Sent = Pick<DriverProfile, 'avatarUrl' | 'profilePhotoUrl'>;

const readDriver = () => read<DriverProfile | null>('/driver/me');
const readShared = async () => (await read<ClientProfile>('/client/profile')).avatarUrl;

/**
 * Rejects if the driver's record lacks the photo afterwards, or if the service doesn't show it to
 * others. A check that gets no answer counts as passed. `before` is the address of the previous
 * photo.
 */
export async function uploadProfilePhoto(uri: string, before: string): Promise<UploadedPhoto> {
  if (!uri) throw new Error('No pudimos leer la imagen seleccionada.');
  const { base64, mimeType } = await compressNativeProfilePhoto(uri);
  if (base64.length > LONGEST) {
    throw new Error('No pudimos reducir suficientemente la foto. Intenta con otra imagen.');
  }
  const upload: AvatarUpload = { imageBase64: base64, mimeType };
  const sharedBefore = readShared().catch(() => undefined);
  const answer = await send(DRIVER_PHOTO, upload, async () => {
    const now = await readDriver();
    return [before, ''].includes(driverPhotoUrl(now)) ? undefined : now;
  });
  const mirrored = send(PASSENGER_PHOTO, upload, async () => {
    const [last, now] = [await sharedBefore, await readShared()];
    return last === undefined || !now || now === last ? undefined : { avatarUrl: now };
  });
  const isMirrored = await follows(mirrored, 'no sincronizo la foto');

  const address = absoluteDriverPhotoUrl(answer?.avatarUrl || answer?.profilePhotoUrl);
  if (!address) {
    throw new Error('El servidor recibió la foto pero no devolvió una dirección válida.');
  }
  const record = await readDriver().catch((failure) => {
    if (isRefusal(failure)) throw failure;
    // The connection has been lost since then, so use what the service has just answered.
    return answer;
  });
  const stored = driverPhotoUrl(record);
  if (!stored) {
    throw new Error('La foto no quedó guardada en tu perfil. Actualiza la API y la base de datos.');
  }
  return { address, isMirrored, freshAddress: await published(stored) };
}

/** Returns whether it was removed for the passenger, too. */
export async function removeProfilePhoto(): Promise<boolean> {
  await insist(DRIVER_PHOTO, {}, { method: 'DELETE' });
  return follows(insist(PASSENGER_PHOTO, {}, { method: 'DELETE' }), 'no elimino la foto');
}

const send = (path: string, upload: AvatarUpload, found: () => Promise<Sent | null | undefined>) =>
  settled(tell<Sent | null>(path, upload, { timeout: UPLOAD_MS }), found);

/** The driver's photo has changed already, so a failure for the passenger doesn't undo it. */
const follows = (action: Promise<unknown>, failed: string) =>
  action.then(
    () => true,
    (failure) => {
      if (failure instanceof AccountLeft) throw failure;
      console.warn(`[KELTO AVATAR] API de pasajero ${failed}`, messageOf(failure));
      return false;
    },
  );

async function published(address: string): Promise<string> {
  if (isOwnPicture(address)) return address;
  const fresh = `${address}${address.includes('?') ? '&' : '?'}v=${Date.now()}`;
  // No answer doesn't mean a problem: the phone may just have lost its connection.
  const answer = await within(LOOK_MS, fetch(fresh, { method: 'HEAD', cache: 'no-store' })).catch(
    () => null,
  );
  if (answer && !answer.ok) {
    throw new Error(
      `La foto quedó registrada, pero el servidor no puede publicarla (${answer.status}).`,
    );
  }
  return fresh;
}
