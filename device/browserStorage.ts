/** A browser may refuse it, to all sites or to this one, with an English text of its own. */
export async function inStorage<Answer>(act: (storage: Storage) => Answer): Promise<Answer> {
  try {
    return act(localStorage);
  } catch {
    throw new Error(
      'Tu navegador no permite guardar datos. Permite las cookies de este sitio e intenta otra vez.',
    );
  }
}
