import { within } from '@/core/tools/within';
import type { KeltoJourney } from '@/domain/journeys';
import type { RidePayment } from '@/domain/payments';
import { isKeltoPaymentSettled, tripTotalCents } from '@/domain/tripPayment';

import { confirmKeltoStopPayment, getActiveKeltoJourney } from './journeyInterface';
import { keltoManualPaymentIssue, keltoPaymentSnapshotChanged } from './paymentRules';

/** A cash payment from a passenger aboard, as the driver was shown it. */
export interface Cash {
  requestId: string;
  /** The pickup to which the confirmation refers. */
  stopId: string;
  shown: Partial<RidePayment>;
}

const passengerIn = (journey: KeltoJourney | null, requestId: string) =>
  journey?.passengers.find((each) => String(each.requestId) === requestId);

/**
 * Returns the amount that is due now, in cents. Throws if it can't be confirmed, or if it isn't
 * what the driver was shown.
 */
export function cashToConfirm(
  journey: KeltoJourney | null,
  { requestId, stopId, shown }: Cash,
  changed: string,
): number {
  const passenger = passengerIn(journey, requestId);
  const payment = {
    ...passenger?.request,
    requestId: passenger?.requestId,
    status: passenger?.status,
  };
  const stop =
    passenger?.paymentPickupStop ?? journey?.stops.find(({ id }) => String(id) === stopId);
  const issue = keltoManualPaymentIssue(payment, stop, requestId, stopId);
  if (issue) throw new Error(issue);
  if (keltoPaymentSnapshotChanged(shown, payment)) throw new Error(changed);
  return tripTotalCents(payment);
}

/**
 * The time limit for loading the journey after a confirmation, since the driver is waiting for the
 * result.
 */
const SETTLED_WITHIN_MS = 6000;

/**
 * Sends the confirmation only once. Whatever the answer, only the service's journey shows whether
 * the cash is confirmed.
 */
export async function confirmCash(unitId: string, { requestId, stopId }: Cash, cents: number) {
  const failure = await confirmKeltoStopPayment(unitId, stopId, cents).then(
    () => null,
    (reason: unknown) => reason,
  );
  const journey = await within(SETTLED_WITHIN_MS, getActiveKeltoJourney(unitId)).catch(() => null);
  const isPaid = isKeltoPaymentSettled(passengerIn(journey, requestId)?.request.paymentStatus);
  return { isPaid, failure };
}
