import { onAccountLeft } from '@/core/session/session';
import { PICTURE_CHOICE_KEY } from '@/core/storage/keys';
import { deleteStoredItem, getStoredItem, setStoredItem } from '@/core/storage/secureItems';
import { pictures } from '@/device/pictures';
import type { PictureSource } from '@/device/pictures/types';

/**
 * Android may end the app while the camera or the gallery is open. So this note is stored while the
 * user chooses a picture: what it is for, and what must not be lost with the screen. The next
 * screen that asks for the picture gets it together with the note.
 */
interface Choice<Kept> {
  accountId: string | undefined;
  purpose: 'passenger' | 'driver' | 'application';
  kept?: Kept;
}

const forget = () => deleteStoredItem(PICTURE_CHOICE_KEY).catch(() => undefined);
onAccountLeft(() => void forget());

/** Lets the user choose like `pictures.choose`, and stores `choice` in case the app is ended. */
export async function choosePicture<Kept>(
  choice: Choice<Kept>,
  from: PictureSource,
  options?: { whole?: boolean },
): Promise<string | null> {
  await setStoredItem(PICTURE_CHOICE_KEY, JSON.stringify(choice)).catch(() => undefined);
  try {
    return await pictures.choose(from, options);
  } finally {
    await forget();
  }
}

/** Also null if the app ended while writing the note: half a note mustn't break a screen. */
async function storedChoice<Kept>(): Promise<Choice<Kept> | null> {
  try {
    return JSON.parse((await getStoredItem(PICTURE_CHOICE_KEY)) ?? 'null');
  } catch {
    return null;
  }
}

/**
 * Returns the picture that the user was choosing when the app ended, but only once. `uri` is null
 * if none was chosen.
 */
export async function interruptedChoice<Kept>({
  accountId,
  purpose,
}: Omit<Choice<Kept>, 'kept'>): Promise<{ uri: string | null; kept?: Kept } | null> {
  const choice = await storedChoice<Kept>();
  if (!choice) return null;
  if (choice.accountId !== accountId || choice.purpose !== purpose) return null;
  await forget();
  return { uri: await pictures.interrupted().catch(() => null), kept: choice.kept };
}
