import { serviceNow } from '@/core/api/serviceTime';
import { displayedNumber } from '@/core/tools/rows';
import { metersBetween } from '@/domain/coordinates';
import type { RideFare } from '@/domain/rides';
import { isInBolivars } from '@/domain/tripPayment';

import { moneyUsd, moneyVes } from '../money';
import { finiteLatLng } from '../places';
import type { Quote } from './quote';
import { coversTotal, fareOf, isQuickDock, paymentIssueOf, pickupModeOf } from './quoteFigures';
import type { PlanState, Step } from './state';

/** Compares what the passenger has agreed to with what the service says now. */

const FARTHEST_MOVE_METERS = 60;

export const PRICE_OVER = 'La cotización venció o cambió. Vuelve a verificarla antes de confirmar.';

/** Thrown if the passenger has to check something again. `step` is where they find it. */
export class LookAgain extends Error {
  constructor(
    message: string,
    readonly step?: Step,
  ) {
    super(message);
  }
}

/**
 * Throws if the answer isn't what the passenger has agreed to. Nobody should pay a price, or walk
 * to a meeting point, that they haven't seen.
 */
export function confirmAgreed(agreed: PlanState, answer: Quote, now: PlanState): void {
  const { params, paymentMethod } = agreed;
  const fare = fareOf(answer);
  const total = displayedNumber(fare?.totalUsd) ?? 0;
  const totalVes = displayedNumber(fare?.totalVes);
  const rate = displayedNumber(fare?.exchangeRate) ?? 0;
  // The phone may have slept since the passenger pressed the button, even until the next morning.
  if (!(Date.parse(agreed.quote?.quote?.expiresAt ?? '') > serviceNow())) {
    throw new LookAgain(PRICE_OVER, 2);
  }
  if (params.quickUnitId && answer.pickupChoiceRequired && !pickupModeOf(now)) {
    throw new LookAgain(
      'Tu recogida cambió. Elige si caminas al trayecto o solicitas un desvío.',
      2,
    );
  }
  // Along the same trayecto, the meeting point only follows the passenger. Another trayecto often has
  // another price, too. The message about it doesn't lead to the step that shows the meeting point.
  const isSameTrayecto = agreed.quote?.compatibleRoute?.id === answer.compatibleRoute?.id;
  if (!isSameTrayecto) mustMeetAsAgreed(agreed, answer);
  if (hasPriceChanged(agreed, answer)) {
    const shown = isInBolivars(paymentMethod) ? moneyVes(totalVes) : moneyUsd(total);
    throw new LookAgain(
      `Actualizamos tu cotización a ${shown}. Revisa el desglose y confirma nuevamente.`,
    );
  }
  if (isQuickDock(agreed)) {
    const issue = paymentIssueOf(fare, paymentMethod, now);
    if (issue) throw new Error(issue);
  }
  if (agreed.isDirect) mustMeetAsAgreed(agreed, answer);
  if (paymentMethod === 'KELTO_BALANCE' && !coversTotal(now, total)) {
    throw new Error(
      'Tu Saldo Kelto no alcanza para la cotización actualizada. Elige otra forma de pago.',
    );
  }
  if (isInBolivars(paymentMethod) && rate <= 0) {
    throw new Error('No hay una tasa BCV válida para confirmar este pago en bolívares.');
  }
}

function mustMeetAsAgreed(agreed: PlanState, answer: Quote): void {
  const place = meetingPointOf(answer);
  if (!place) throw new Error('No pudimos verificar el punto de encuentro actualizado.');
  const before = meetingPointOf(agreed.quote);
  if (!before || metersBetween(before, place) > FARTHEST_MOVE_METERS) {
    throw new LookAgain(
      'El punto de recogida cambió. Revisa la nueva ubicación y confirma nuevamente.',
      2,
    );
  }
}

const meetingPointOf = (quote: Quote | null) =>
  finiteLatLng(quote?.pickupMeetingLat, quote?.pickupMeetingLng);

const inCents = (value: unknown) => {
  const number = displayedNumber(value);
  return number === null ? null : Math.round(number * 100);
};

/** Compares whole cents, since the parts are sums of fractions. */
function hasPriceChanged(agreed: PlanState, answer: Quote): boolean {
  const [before, after] = [fareOf(agreed.quote), fareOf(answer)];
  const differs = (part: keyof RideFare) => inCents(before?.[part]) !== inCents(after?.[part]);
  if (inCents(before?.totalUsd) !== null && differs('totalUsd')) return true;
  const hasBoth = inCents(before?.totalVes) !== null && inCents(after?.totalVes) !== null;
  if (isInBolivars(agreed.paymentMethod) && hasBoth && differs('totalVes')) return true;
  if (!agreed.params.quickUnitId) return false;
  const parts = ['corridorUsd', 'pickupExtraUsd', 'dropoffExtraUsd'] as const;
  return (
    parts.some((part) => inCents(after?.[part]) === null || differs(part)) ||
    agreed.quote?.quote?.pricingVersion !== answer.quote?.pricingVersion
  );
}
