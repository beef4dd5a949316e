import { changeSession } from '@/core/storage/changeSession';
import { APPLICATION_DRAFT_KEY } from '@/core/storage/keys';
import { deleteStoredItem, getStoredItem, setStoredItem } from '@/core/storage/secureItems';
import { appState } from '@/device/app-state';
import { pictures } from '@/device/pictures';
import { DOCUMENT_KINDS } from '@/domain/driverApplication';
import type { DocumentKind } from '@/domain/drivers';

import type { KnownApplication } from '../knownApplication';
import type { Photos } from './documents';
import type { DriverApplicationForm } from './form';

/**
 * A copy of the form. It is only stored while the applicant is in another app, for example to take
 * the photos: the system may end this one meanwhile.
 */
export interface Draft {
  accountId: string | undefined;
  /** The application's status when the form was opened. */
  status: KnownApplication['status'];
  form: DriverApplicationForm;
  step: number;
  /** The kind of photo that is being chosen from the gallery, if any. */
  kind: DocumentKind | null;
  /** Where the phone keeps the new photos, or "" for those that must still be chosen. */
  photos: Partial<Record<DocumentKind, string>>;
}

/** The addresses of the new photos. `shrinking` has those that aren't in `photos` yet. */
export const addressesOf = (photos: Photos, shrinking: Draft['photos']): Draft['photos'] =>
  Object.fromEntries(
    DOCUMENT_KINDS.flatMap((kind) => {
      const photo = photos[kind];
      const isOld = photo?.imageBase64 === '' && !shrinking[kind];
      if (isOld) return [];
      const uri = shrinking[kind] ?? photo?.previewUri ?? '';
      // Browsers have no files. Their addresses contain the whole photo, or end with the page.
      return [[kind, uri.startsWith('file:') ? uri : '']];
    }),
  );

// These changes wait for each other, and for a sign-out, which deletes the draft, too. Otherwise, a
// phone that stores slowly could do so after the draft was deleted.
export const storeDraft = (draft: Draft): Promise<void> =>
  changeSession(() => setStoredItem(APPLICATION_DRAFT_KEY, JSON.stringify(draft))).catch(
    () => undefined,
  );
export const deleteDraft = (): Promise<void> =>
  changeSession(() => deleteStoredItem(APPLICATION_DRAFT_KEY)).catch(() => undefined);

/** Returns a function that stops this. */
export const keepDraftWhileAway = (current: () => Draft): (() => void) =>
  appState.subscribe((activity) => {
    if (activity === 'background') void storeDraft(current());
    if (activity === 'active') void deleteDraft();
  });

/**
 * Returns the draft if the system has ended the app, with the photo that was chosen meanwhile, but
 * only once. Null if it is from another account, or if the application has been sent since, from
 * another phone.
 */
export async function interruptedDraft(
  accountId: string | undefined,
  { status }: KnownApplication,
): Promise<Draft | null> {
  const draft = await storedDraft();
  if (!draft) return null;
  await deleteDraft();
  if (draft.accountId !== accountId || draft.status !== status) return null;
  if (!draft.kind) return draft;
  // If the new photo is lost, ask for it again. The old one may have been refused.
  const uri = (await pictures.interrupted().catch(() => null)) ?? '';
  return { ...draft, photos: { ...draft.photos, [draft.kind]: uri } };
}

/** Also null if the app ended while writing the draft: half of it mustn't break the form. */
async function storedDraft(): Promise<Draft | null> {
  try {
    return JSON.parse((await getStoredItem(APPLICATION_DRAFT_KEY)) ?? 'null');
  } catch {
    return null;
  }
}
