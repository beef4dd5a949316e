import { onAccountLeft } from '@/core/session/session';
import { PICTURE_CHOICE_KEY } from '@/core/storage/keys';
import { deleteStoredItem, getStoredItem, setStoredItem } from '@/core/storage/secureItems';
import { pictures } from '@/device/pictures';
import type { PictureSource } from '@/device/pictures/types';

/**
 * Android may end the app while the camera or the gallery is open. So this note is stored while the
 * user chooses a picture. It says what the picture is for, so that the right screen gets it.
 */
interface Choice {
  accountId: string | undefined;
  purpose: 'passenger' | 'driver';
}

const forget = () => deleteStoredItem(PICTURE_CHOICE_KEY).catch(() => undefined);
onAccountLeft(() => void forget());

/** Lets the user choose like `pictures.choose`, and stores `choice` in case the app is ended. */
export async function choosePicture(choice: Choice, from: PictureSource): Promise<string | null> {
  await setStoredItem(PICTURE_CHOICE_KEY, JSON.stringify(choice)).catch(() => undefined);
  try {
    return await pictures.choose(from);
  } finally {
    await forget();
  }
}

/** Also null if the app ended while writing the note: half a note mustn't break a screen. */
async function storedChoice(): Promise<Choice | null> {
  try {
    return JSON.parse((await getStoredItem(PICTURE_CHOICE_KEY)) ?? 'null');
  } catch {
    return null;
  }
}

/**
 * Returns the picture that the user was choosing when the app ended, but only once. Null if none was
 * chosen.
 */
export async function interruptedChoice({ accountId, purpose }: Choice): Promise<string | null> {
  const choice = await storedChoice();
  if (choice?.accountId !== accountId || choice?.purpose !== purpose) return null;
  await forget();
  return pictures.interrupted().catch(() => null);
}
