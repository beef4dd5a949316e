import { LegalConsentModal } from '@/core/ui/LegalConsentModal';

import { routeFigures } from '../../directions';
import { searchSeconds, showsLiveView } from '../../live/figures';
import { useRide } from '../../live/rideContext';
import { usePlan, usePlanActions } from '../plannerContext';
import { isExclusive, isKeltosTreat, isServerDemo, pickupModeOf } from '../quoteFigures';
import { PickupChoiceModal } from './PickupChoiceModal';
import { SearchFloatingModal } from './SearchFloatingModal';

/** The planner's dialogs. They may appear until the live view shows the ride. */
export function PlanDialogs() {
  const actions = usePlanActions();
  const termsAreAsked = usePlan((state) => state.termsAreAsked);
  const pickup = usePlan((state) => ({
    visible: state.pickupQuestionIsOpen,
    preview: state.quote,
    busy: state.isRequesting,
    allowDirect: isExclusive(state),
  }));
  const isLive = useRide(showsLiveView);
  const ride = useRide((state) => state.ride);
  const remainingSeconds = useRide(searchSeconds);
  const isSearching = usePlan(({ stage }) => stage === 'SEARCHING');
  const walkMinutes = useRide(({ walk }) => routeFigures(walk.route).minutes);
  const search = usePlan((state) => ({
    directed: state.params.quickUnitId !== '',
    origin: state.originLabel,
    destination: state.destination?.label || 'Tu destino',
    pickupMode: pickupModeOf(state) ?? ('WALK_TO_PICKUP' as const),
    pickupWalkMinutes: Number(state.quote?.pickupWalkMinutes ?? walkMinutes),
    paymentMethod: state.paymentMethod,
    isFree: isKeltosTreat(state.paymentMethod, state),
    serverDemo: isServerDemo(state),
    presentation: state.demo?.scope === 'INDIVIDUAL' && state.demo.presentation,
  }));
  return (
    <>
      <LegalConsentModal
        visible={termsAreAsked}
        type="PASSENGER_TERMS"
        onClose={actions.closeTerms}
        onAccept={actions.acceptTerms}
      />
      <PickupChoiceModal
        {...pickup}
        onClose={actions.closePickupQuestion}
        onChoose={actions.answerPickupQuestion}
      />
      <SearchFloatingModal
        {...search}
        // The balance is only reserved once there is a ride, so don't say so before.
        {...(!ride && search.paymentMethod === 'KELTO_BALANCE' && { paymentMethod: null })}
        {...(ride && {
          directed: Boolean(ride.quickTarget?.unitId),
          isFree: ride.freeRide === true,
          serverDemo: search.serverDemo || ride.demo === true,
          presentation: ride.demo && ride.presentation === true,
        })}
        remainingSeconds={remainingSeconds}
        visible={!isLive && (ride ? ride.status === 'SEARCHING' : isSearching)}
        onCancel={() => void actions.cancelSearch()}
      />
    </>
  );
}
