import type { RideRequest, StopChangeProposal } from '@/domain/rides';
import { money } from '@/domain/stopChangeTexts';

import { canChangeStop, surchargeNote } from './stopChange';
import { StopChangeSheet } from './StopChangeSheet';
import { TripCard, TripNote, TripRow } from './TripCard';
import { useStopChange } from './useStopChange';
import type { TripProps } from './useTripAction';

/** Lets a passenger with a free drop-off request a stop off the trayecto, for a surcharge. */
export function PassengerStopChange(props: TripProps) {
  const { ride } = props;
  const change = useStopChange(props);
  const { shown, live, isOpen } = change;
  const isReported = Boolean(ride.quickTarget.dropoffVerification.reportedAt);
  const isOffered = !isReported && shown?.status !== 'ACCEPTED' && canChangeStop(ride);
  // Close the sheet if no change is possible. Otherwise, it would open by itself later.
  if (isOpen && !isOffered) change.close();
  if (isReported) return null;

  if (shown?.status === 'ACCEPTED') return <AcceptedChange proposal={shown} />;
  if (!isOffered) return <NotOffered ride={ride} proposal={shown} />;

  const isAsked = live?.status === 'REQUESTED';
  const outcome = outcomeOf(shown, isAsked);
  return (
    <TripCard>
      <TripRow
        flat
        icon="git-branch-outline"
        title={isAsked ? 'Cambio de parada solicitado' : 'Cambiar parada'}
        text={
          isAsked
            ? `Esperando al conductor · ${money(live.extraCents)}`
            : 'Solicita un desvío oficial antes de salir del trayecto.'
        }
        onPress={change.open}
      />
      {!!outcome && <TripNote text={outcome} />}
      {isOpen && <StopChangeSheet change={change} outcome={outcome} />}
    </TripCard>
  );
}

/** Why the last requested change wasn't made, or "". */
function outcomeOf(proposal: StopChangeProposal | null, isAsked: boolean): string {
  if (proposal?.isUnaffordable) {
    return 'No tienes saldo suficiente. Conservas tu parada y tarifa original.';
  }
  if (proposal?.status === 'REJECTED') {
    return 'El conductor rechazó el cambio. Tu tarifa original no cambió.';
  }
  const hasRunOut = proposal?.status === 'REQUESTED' && !isAsked;
  return hasRunOut ? 'El cambio venció. Conservas tu parada y tarifa original.' : '';
}

function AcceptedChange({ proposal }: { proposal: StopChangeProposal }) {
  const { dest, extraCents, newTotalCents } = proposal;
  const note = surchargeNote(proposal);
  return (
    <TripCard
      icon="checkmark"
      tone="done"
      title="Cambio de parada autorizado"
      text={`${dest.label} · Recargo ${money(extraCents)} · Total ${money(newTotalCents)}`}
    >
      {!!note && <TripNote text={note} />}
    </TripCard>
  );
}

function NotOffered(props: { ride: RideRequest; proposal: StopChangeProposal | null }) {
  const { ride, proposal } = props;
  if (proposal) {
    return <TripNote text="El cambio de parada no está disponible con este estado de pago." />;
  }
  if (ride.status !== 'PICKED_UP' || !ride.quickTarget.flexibleDropoff) return null;
  return <TripNote text="Cambiar parada: este estado de pago no permite cotizar todavía." />;
}
