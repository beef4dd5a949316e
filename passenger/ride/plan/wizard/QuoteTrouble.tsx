import { useMessage, usePlan, usePlanActions } from '../plannerContext';
import { isQuickDock, isQuoteValid, matchedQuote } from '../quoteFigures';
import type { PlanState } from '../state';
import { Note } from './Note';
import { QuietAction } from './QuietAction';

const EXPIRED = 'La cotización venció. Vuelve a calcularla.';

/** Why there is no price. It stays when a tap on something else takes the message away. */
function lastingReason(state: PlanState): string {
  const quote = matchedQuote(state);
  if (!quote) return state.quoteFailure;
  return quote.available === true ? EXPIRED : (quote.message ?? '');
}

/** What to say where a price is needed and missing, beside the buttons that are disabled without one. */
export function useQuoteTrouble(): string {
  const message = useMessage();
  const reason = usePlan(lastingReason);
  const isPriceless = usePlan(
    (state) => (state.step === 2 || isQuickDock(state)) && !isQuoteValid(state) && !state.isQuoting,
  );
  return isPriceless ? message || reason : '';
}

/** The reason, and the way on. */
export function QuoteTrouble() {
  const trouble = useQuoteTrouble();
  if (!trouble) return null;
  return (
    <>
      <Note icon="warning-outline" tone="warning" lines={5}>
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
