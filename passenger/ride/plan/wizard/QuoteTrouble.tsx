import { usePlan, usePlanActions } from '../plannerContext';
import { isQuickDock, isQuoteValid, matchedQuote, mayEditTrip } from '../quoteFigures';
import type { PlanState } from '../state';
import { Note } from './Note';
import { QuietAction } from './QuietAction';

const EXPIRED = 'La cotización venció. Vuelve a calcularla.';

/** Why there is no price. Unlike the message, this stays when the passenger taps something else. */
function lastingReason(state: PlanState): string {
  const quote = matchedQuote(state);
  if (!quote) return state.quoteFailure;
  return quote.available === true ? EXPIRED : (quote.message ?? '');
}

/**
 * Why a price that is needed here is missing, to be shown next to the buttons that are disabled
 * without one. "" if none is missing.
 */
export function useQuoteTrouble(): string {
  const reason = usePlan((state) => state.message || lastingReason(state));
  const isPriceless = usePlan(
    (state) => (state.step === 2 || isQuickDock(state)) && !isQuoteValid(state) && !state.isQuoting,
  );
  return isPriceless ? reason : '';
}

/** Shows why there is no price, with a button that may help. */
export function QuoteTrouble() {
  const trouble = useQuoteTrouble();
  const code = usePlan((state) => matchedQuote(state)?.code);
  if (!trouble) return null;
  return (
    <>
      <Note icon="warning-outline" tone="warning">
        {trouble}
      </Note>
      {code === 'NO_CORRIDOR' ? <ChangeTrip /> : code !== 'DETOUR_LIMIT' && <RetryQuote />}
    </>
  );
}

/** For a trip that no trayecto serves, however often the passenger tries again. */
function ChangeTrip() {
  const { goToStep } = usePlanActions();
  const mayEdit = usePlan(mayEditTrip);
  if (!mayEdit) return null;
  return (
    <QuietAction
      icon="create-outline"
      label="Cambiar salida o destino"
      onPress={() => goToStep(1)}
    />
  );
}

export function RetryQuote() {
  const { retryQuote } = usePlanActions();
  return <QuietAction icon="refresh" label="Reintentar cotización" onPress={retryQuote} />;
}
