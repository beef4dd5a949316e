import type { ApiError } from '@/core/api/errors';
import { tell } from '@/core/api/tell';
import { messageOf } from '@/core/tools/useAction';
import type { LegalConsent } from '@/domain/legal';
import { passengerTerms, readLegalStatus } from '@/passenger/kit/passengerTerms';

import type { PlanTools } from './planTools';

/**
 * Passengers must accept the terms before they can request a ride. Once they have, the request
 * isn't repeated automatically, because the price may have changed.
 */
export function createTerms({ get, set, say }: Pick<PlanTools, 'get' | 'set' | 'say'>) {
  async function ask() {
    const rows = await readLegalStatus();
    if (!Array.isArray(rows)) {
      throw new Error('No pudimos comprobar la aceptación de los términos.');
    }
    const terms = passengerTerms(rows);
    if (!terms) throw new Error('No pudimos comprobar los términos de pasajero.');
    if (terms.accepted === true) {
      say(
        'Ya aceptaste los términos, pero no pudimos continuar con tu viaje. Intenta nuevamente o contacta a soporte KELTO.',
      );
      return;
    }
    set({ termsAreAsked: true });
    say(
      'Para solicitar viajes falta registrar una sola vez la aceptación de los términos de pasajero vigentes.',
    );
  }

  return {
    /**
     * Whether a request failed because the terms must be accepted first. If so, this also tells the
     * passenger.
     */
    async handleTermsRequired(failure: unknown): Promise<boolean> {
      if ((failure as ApiError | null)?.status !== 428) return false;
      await ask().catch((error) =>
        say(
          `No pudimos comprobar el consentimiento en Kelto: ${messageOf(error, 'intenta nuevamente')}.`,
        ),
      );
      return true;
    },

    async acceptTerms(consent: LegalConsent): Promise<void> {
      await tell('/legal/accept', consent, { once: true });
      if (passengerTerms(await readLegalStatus())?.accepted !== true) {
        throw new Error('No pudimos confirmar que aceptaste los términos. Intenta nuevamente.');
      }
      const step = get().step === 1 ? 1 : 2;
      set({ termsAreAsked: false, quote: null, quotedKey: '', step });
      say(
        'Aceptación guardada. Revisa tu cotización y pulsa Buscar Kelto nuevamente para solicitar el viaje.',
      );
    },
    closeTerms: () => set({ termsAreAsked: false }),
  };
}
export type Terms = ReturnType<typeof createTerms>;
