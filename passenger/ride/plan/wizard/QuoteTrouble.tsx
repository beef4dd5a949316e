import { useMessage, usePlan, usePlanActions } from '../plannerContext';
import { isQuickDock, isQuoteValid } from '../quoteFigures';
import { Note } from './Note';
import { QuietAction } from './QuietAction';

/** Why there is no price, where one is chosen. It is told beside the buttons that rest for it. */
export function useQuoteTrouble(): string {
  const message = useMessage();
  const isPriceless = usePlan(
    (state) => (state.step === 2 || isQuickDock(state)) && !isQuoteValid(state) && !state.isQuoting,
  );
  return isPriceless ? message : '';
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
