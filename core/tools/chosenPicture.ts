import { onAccountLeft } from '@/core/session/session';
import { PICTURE_CHOICE_KEY } from '@/core/storage/keys';
import { deleteStoredItem, getStoredItem, setStoredItem } from '@/core/storage/secureItems';
import { pictures } from '@/device/pictures';
import type { PictureSource } from '@/device/pictures/types';

import { ageOf } from './ageOf';

/**
 * Android may end the app while the camera or the gallery is open. So this note is stored while the
 * user chooses a picture. It says what the picture is for, so that the right screen gets it.
 */
interface Choice {
  accountId: string | undefined;
  purpose: 'passenger' | 'driver';
}

interface Note extends Choice {
  from: PictureSource;
  /** When the camera or the gallery was opened, by the phone's clock. */
  openedAt: number;
}

const LOST_PHOTO =
  'Kelto se cerró mientras usabas la cámara, y la foto no llegó. Tómala con la cámara de tu teléfono y luego elígela de la galería.';
/** Later, a message about a lost photo would only confuse the user. */
const LOST_PHOTO_MS = 30 * 60_000;

/**
 * Whether this run of the app still waits for a picture. Older browsers never report that the user
 * went back without one.
 */
let isChoosing = false;

const forget = () => deleteStoredItem(PICTURE_CHOICE_KEY).catch(() => undefined);
onAccountLeft(() => void forget());

/** Lets the user choose like `pictures.choose`, and stores `choice` in case the app is ended. */
export async function choosePicture(choice: Choice, from: PictureSource): Promise<string | null> {
  isChoosing = true;
  const note: Note = { ...choice, from, openedAt: Date.now() };
  await setStoredItem(PICTURE_CHOICE_KEY, JSON.stringify(note)).catch(() => undefined);
  try {
    return await pictures.choose(from);
  } finally {
    isChoosing = false;
    await forget();
  }
}

/** Also null if the app ended while writing the note: half a note mustn't break a screen. */
async function storedNote(): Promise<Note | null> {
  try {
    return JSON.parse((await getStoredItem(PICTURE_CHOICE_KEY)) ?? 'null');
  } catch {
    return null;
  }
}

/**
 * Returns the picture that the user was choosing when the app ended, but only once. Null if none was
 * chosen. Rejects with a message for the user if a photo from the camera is lost.
 */
export async function interruptedChoice({ accountId, purpose }: Choice): Promise<string | null> {
  const note = await storedNote();
  if (note?.accountId !== accountId || note?.purpose !== purpose) return null;
  await forget();
  const uri = await pictures.interrupted().catch(() => null);
  const isNews = !isChoosing && note.from === 'camera' && ageOf(note.openedAt) < LOST_PHOTO_MS;
  if (uri === null && isNews) throw new Error(LOST_PHOTO);
  return uri;
}
