/*
 * Shows the trip in one of two forms. On step 1 of a plan that isn't a quick dock, the passenger
 * gets the inputs, suggestions and map. Otherwise a single route row sums up the trip, and its
 * edit handler goes to step 1. Selectors on the plan make the choice, with no state kept here.
 */
import { RideRoute } from '../../kit/RideRoute';
import { PlannerMapCard } from '../../map/PlannerMapCard';
import { shortAddress } from '../../places';
import { usePlan, usePlanActions, usePlanner } from '../plannerContext';
import { isQuickDock, matchedQuote } from '../quoteFigures';
import { AimedRow } from './AimedRows';
import { PlaceChips, Suggestions } from './Places';
import { ScheduleLink } from './ScheduleLink';
import { TripInputs } from './TripInputs';

/** The part above the steps: which vehicle the request goes to, and the trip. */
export function WizardTop() {
  const planner = usePlanner();
  const { goToStep } = usePlanActions();
  // A quick dock plan shows the row even while its step is 1.
  const isFirst = usePlan((state) => state.step === 1 && !isQuickDock(state));
  const isDirect = usePlan((state) => state.isDirect);
  const text = usePlan(
    ({ originLabel, destination }) =>
      `${shortAddress(originLabel, 'Punto de recogida')} → ${shortAddress(destination?.label, 'Destino')}`,
  );
  const label = usePlan((state) =>
    isQuickDock(state) ? matchedQuote(state)?.compatibleRoute?.name : undefined,
  );
  // Either flag alone fixes the trip, and the row then gets no edit handler.
  const mayEdit = usePlan((state) => !state.isDirect && !state.params.quickFlexible);
  return (
    <>
      <AimedRow />
      <ScheduleLink />
      {isFirst ? (
        <>
          <TripInputs />
          {!isDirect && <PlaceChips />}
          <Suggestions />
          <PlannerMapCard planner={planner} isWizard />
        </>
      ) : (
        <RideRoute label={label} text={text} onEdit={mayEdit ? () => goToStep(1) : undefined} />
      )}
    </>
  );
}
