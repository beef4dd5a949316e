import { usePlan, usePlanActions } from '../plannerContext';
import { isQuickDock, isQuoteValid, matchedQuote } from '../quoteFigures';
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

/** Shows why there is no price, with a button to try again. */
export function QuoteTrouble() {
  const trouble = useQuoteTrouble();
  if (!trouble) return null;
  return (
    <>
      <Note icon="warning-outline" tone="warning">
        {trouble}
      </Note>
      <RetryQuote />
    </>
  );
}

export function RetryQuote() {
  const { retryQuote } = usePlanActions();
  return <QuietAction icon="refresh" label="Reintentar cotización" onPress={retryQuote} />;
}
