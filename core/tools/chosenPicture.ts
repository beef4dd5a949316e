import { onAccountLeft } from '@/core/session/session';
import { PICTURE_CHOICE_KEY } from '@/core/storage/keys';
import { deleteStoredItem, getStoredItem, setStoredItem } from '@/core/storage/secureItems';
import { pictures } from '@/device/pictures';
import type { PictureSource } from '@/device/pictures/types';

/**
 * Android may end the app behind the camera or the gallery. Who chooses a picture says what it is for, and
 * what must not be lost with the screen: it is written down for as long as they choose, and found again
 * with the picture by the screen that asks for it next.
 */
interface Choice<Kept> {
  accountId: string | undefined;
  purpose: 'passenger' | 'driver' | 'application';
  kept?: Kept;
}

const forget = () => deleteStoredItem(PICTURE_CHOICE_KEY).catch(() => undefined);
onAccountLeft(() => void forget());

/** Lets the user choose as `pictures.choose` does, and keeps `choice` in case the app ends meanwhile. */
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

/** Null also when the app ended while the note was being written: half a note must not break a screen. */
async function storedChoice<Kept>(): Promise<Choice<Kept> | null> {
  try {
    return JSON.parse((await getStoredItem(PICTURE_CHOICE_KEY)) ?? 'null');
  } catch {
    return null;
  }
}

/** What was being chosen when the app ended; `uri` is null where nothing was. Given out once. */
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
