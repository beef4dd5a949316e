import { Text } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';

import { useMessage, usePlan, usePlanActions } from '../plannerContext';
import { isQuickDock, isQuoteValid } from '../quoteFigures';
import { Note } from './Note';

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
  const { styles, colors } = useThemed(sheet);
  const { retryQuote } = usePlanActions();
  return (
    <Press onPress={retryQuote} style={styles.retry}>
      <Icon name="refresh" size={16} color={colors.blueText} />
      <Text style={styles.word}>Reintentar cotización</Text>
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  retry: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 7,
    minHeight: 46,
    borderWidth: 1,
    borderRadius: 12,
    borderColor: c.line,
    backgroundColor: c.surfaceAlt,
  },
  word: { fontFamily: fonts.bold, fontSize: 13, color: c.blueText },
}));
