import { View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';

import { RideFooter } from '../../kit/RideFooter';
import { RideTotal } from '../../kit/RideTotal';
import { paymentMethodLabel } from '../../money';
import { useMessage, usePlan, usePlanActions } from '../plannerContext';
import { fareFigures, isQuickDock, isQuoteValid, needsPickupChoice } from '../quoteFigures';
import type { PlanState } from '../state';
import { pickupIsMissing } from '../steps';
import { Note } from './Note';
import { QuoteTrouble, useQuoteTrouble } from './QuoteTrouble';
import { routeTexts, seatsText } from './texts';

/** Room between the two buttons, for the raised button of the tab bar. */
const TAB_BUTTON_WIDTH = 80;
/**
 * How long the last button ignores taps after it has appeared. The page may come back with another
 * price, which the passenger should read first.
 */
const NEW_PRICE_MS = 1000;

/** The buttons for going through the steps, which are always visible. */
export function Dock() {
  const { styles } = useThemed(sheet);
  const { bottom } = useSafeAreaInsets();
  const isDirect = usePlan((state) => state.isDirect);
  const isQuick = usePlan(isQuickDock);
  const isLast = usePlan((state) => state.step === 4 || isQuickDock(state));
  return (
    <View style={[styles.dock, isDirect && { paddingBottom: Math.max(6, bottom) }]}>
      {isQuick ? <Summary /> : <Message />}
      {isLast && !isQuick && <Quotation />}
      <QuoteTrouble />
      {isLast ? <Request /> : <Steps />}
    </View>
  );
}

/** Why the passenger can't go on. */
function Message() {
  const message = useMessage();
  const trouble = useQuoteTrouble();
  if (!message || message === trouble) return null;
  return (
    <Note icon="warning-outline" tone="warning">
      {message}
    </Note>
  );
}

function Steps() {
  const { advancePlanner, backPlanner, returnToSearch } = usePlanActions();
  const isDirect = usePlan((state) => state.isDirect);
  const step = usePlan((state) => state.step);
  const busy = usePlan(({ isRouting, step, isQuoting }) => isRouting || (step === 2 && isQuoting));
  const disabled = usePlan(
    (state) => state.step === 2 && (!isQuoteValid(state) || needsPickupChoice(state)),
  );
  return (
    <RideFooter
      label="Continuar"
      step={step}
      back={step === 1 ? returnToSearch : backPlanner}
      next={advancePlanner}
      busy={busy}
      disabled={disabled}
      clearance={isDirect ? 0 : TAB_BUTTON_WIDTH}
    />
  );
}

/**
 * Whether the last button is disabled. On the last step, an expired price doesn't disable it:
 * pressing it leads back and says why. Otherwise, the passenger would be stuck there.
 */
function cantRequest(state: PlanState): boolean {
  const { isRequesting, isQuoting, paymentMethod } = state;
  if (isRequesting || isQuoting || !paymentMethod || needsPickupChoice(state)) return true;
  return isQuickDock(state) && (!isQuoteValid(state) || fareFigures(state).paymentIssue !== null);
}

function Request() {
  const { requestRide, backPlanner } = usePlanActions();
  const isQuick = usePlan(isQuickDock);
  const isDirect = usePlan((state) => state.isDirect);
  const isAimed = usePlan(({ params }) => Boolean(params.quickUnitId || params.demoUnitId));
  // On the last step, a price is only requested to check the one that the passenger has confirmed.
  const busy = usePlan(({ isRequesting, step, isQuoting }) => {
    return isRequesting || (step === 4 && isQuoting);
  });
  const disabled = usePlan(cantRequest);
  const label = isQuick ? 'Confirmar solicitud' : isAimed ? 'Solicitar' : 'Buscar Kelto';
  return (
    <RideFooter
      label={label}
      accessibilityLabel={isAimed ? 'Solicitar a este KELTO' : label}
      back={backPlanner}
      next={requestRide}
      busy={busy}
      disabled={disabled}
      clearance={isDirect ? 0 : TAB_BUTTON_WIDTH}
      restMs={NEW_PRICE_MS}
    />
  );
}

/**
 * The price. It is visible even on the smallest phone, so that nobody confirms one that they
 * haven't seen.
 */
function Quotation() {
  const total = usePlan((state) =>
    state.isQuoting && !isQuoteValid(state) ? 'Calculando…' : fareFigures(state).totalText,
  );
  const way = usePlan((state) => {
    const { km, minutes } = routeTexts(state);
    return state.params.quickFlexible ? 'Parada libre dentro del trayecto' : `${km} · ${minutes}`;
  });
  return <RideTotal title="COTIZACIÓN ACTUAL" text={way} total={total} />;
}

/** The seats, the price, and why the request can't be sent. */
function Summary() {
  const { styles } = useThemed(sheet);
  const { totalText, paymentIssue } = usePlan(fareFigures);
  const isValid = usePlan(isQuoteValid);
  const isQuoting = usePlan((state) => state.isQuoting);
  const line = usePlan(
    ({ partySize, paymentMethod }) =>
      `${seatsText(partySize)} · ${paymentMethod ? paymentMethodLabel(paymentMethod) : 'Selecciona el pago'}`,
  );
  const hasMethod = usePlan(({ paymentMethod }) => paymentMethod !== null);
  const missing = usePlan(pickupIsMissing);
  const trouble = useQuoteTrouble();
  const message = useMessage() || missing || (isValid && hasMethod ? paymentIssue : '');
  return (
    <View style={styles.summary}>
      <RideTotal
        title="Total a pagar"
        text={line}
        total={isValid ? totalText : isQuoting ? 'Calculando…' : '—'}
      />
      {!!message && message !== trouble && (
        <Note icon="warning-outline" tone="warning">
          {message}
        </Note>
      )}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  dock: {
    gap: 8,
    paddingHorizontal: 10,
    paddingTop: 9,
    paddingBottom: 8,
    borderTopWidth: 1,
    borderTopLeftRadius: 16,
    borderTopRightRadius: 16,
    borderColor: c.line,
    backgroundColor: c.surface,
  },
  summary: { gap: 7 },
}));
