/*
 * Joins the pickup and destination of the plan into one route row, whose edit handler leads back
 * to step 1 while mayEditTrip allows it.
 */
import { RideRoute } from '../../kit/RideRoute';
import { shortAddress } from '../../places';
import { usePlan, usePlanActions } from '../plannerContext';
import { isQuickDock, matchedQuote, mayEditTrip } from '../quoteFigures';

/** The trip in one row, above the steps in which it can't be changed. */
export function TripSummary() {
  const { goToStep } = usePlanActions();
  const text = usePlan(
    ({ originLabel, destination }) =>
      `${shortAddress(originLabel, 'Punto de recogida')} → ${shortAddress(destination?.label, 'Destino')}`,
  );
  // Undefined outside a quick dock plan, or when no matching quote names a compatible route.
  const label = usePlan((state) =>
    isQuickDock(state) ? matchedQuote(state)?.compatibleRoute?.name : undefined,
  );
  const mayEdit = usePlan(mayEditTrip);
  return <RideRoute label={label} text={text} onEdit={mayEdit ? () => goToStep(1) : undefined} />;
}
