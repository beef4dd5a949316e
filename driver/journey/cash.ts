import { within } from '@/core/tools/within';
import type { KeltoJourney } from '@/domain/journeys';
import type { RidePayment } from '@/domain/payments';
import { isKeltoPaymentSettled, tripTotalCents } from '@/domain/tripPayment';

import { confirmKeltoStopPayment, getActiveKeltoJourney } from './journeyInterface';
import { keltoManualPaymentIssue, keltoPaymentSnapshotChanged } from './paymentRules';

/** Cash that a passenger aboard has paid, as the driver was shown it. */
export interface Cash {
  requestId: string;
  /** The pickup against which it is confirmed. */
  stopId: string;
  shown: Partial<RidePayment>;
}

const passengerIn = (journey: KeltoJourney | null, requestId: string) =>
  journey?.passengers.find((each) => String(each.requestId) === requestId);

/** The amount that stands now, in cents. Fails when it can't be confirmed, or isn't what was shown. */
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

/** The driver can't wait longer than this to learn whether the cash is confirmed. */
const SETTLED_WITHIN_MS = 6000;

/** Sends the confirmation once. Whether or not an answer comes, only what the service shows as paid is paid. */
export async function confirmCash(unitId: string, { requestId, stopId }: Cash, cents: number) {
  const failure = await confirmKeltoStopPayment(unitId, stopId, cents).then(
    () => null,
    (reason: unknown) => reason,
  );
  const journey = await within(SETTLED_WITHIN_MS, getActiveKeltoJourney(unitId)).catch(() => null);
  const isPaid = isKeltoPaymentSettled(passengerIn(journey, requestId)?.request.paymentStatus);
  return { isPaid, failure };
}
