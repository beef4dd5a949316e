/**
 * Uses the browser's storage. A browser may refuse that, for all sites or just this one. Its
 * English error is then replaced by a text for the user.
 */
export async function inStorage<Answer>(act: (storage: Storage) => Answer): Promise<Answer> {
  try {
    return act(localStorage);
  } catch {
    throw new Error(
      'Tu navegador no permite guardar datos. Permite las cookies de este sitio e intenta otra vez.',
    );
  }
}
