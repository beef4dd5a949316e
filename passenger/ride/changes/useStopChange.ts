/*
 * Takes a change of drop-off place from a typed address to a decision on a quoted proposal. A
 * search fills the list of places, a quote for one of them brings back a proposal, and a decision
 * then requests or cancels the proposal on display. All three run through the same trip action, so
 * they share one busy flag and one error. The proposal on display is worked out from two sources,
 * the one on the ride and the last one the service answered with.
 */
import { useState } from 'react';

import { read } from '@/core/api/read';
import { tell } from '@/core/api/tell';
import { useServiceClock } from '@/core/tools/useServiceClock';
import type { RideRequest, StopChangeProposal } from '@/domain/rides';

import { ridePath } from '../ridePath';
import {
  type Answered,
  type FoundPlace,
  foundPlaces,
  isLiveProposal,
  shownProposal,
} from './stopChange';
import { type TripProps, useTripAction } from './useTripAction';

/** Enough for the name of a saved place, such as "Casa". */
const SHORTEST_SEARCH = 2;

const proposalOf = ({ quickTarget }: RideRequest) => quickTarget.stopChange;

/** Changes the place to get off, from the search for its address to the driver's answer. */
export function useStopChange(trip: TripProps) {
  const { ride, refresh } = trip;
  const [isOpen, setOpen] = useState(false);
  const [address, setAddress] = useState('');
  const [places, setPlaces] = useState<FoundPlace[]>([]);
  // Kept beside the ride's own proposal, so an answer can be shown even if loading the ride again
  // fails.
  const [answered, setAnswered] = useState<Answered | null>(null);
  const { busy, error, clearError, perform } = useTripAction(
    trip,
    'No se pudo completar. Actualiza el viaje antes de reintentar.',
  );
  const now = useServiceClock(1000);
  const known = proposalOf(ride);
  const shown = shownProposal(known, answered);
  // `over` is the id that the ride carried in the render where the action began, so the answer is
  // stored together with the proposal it followed.
  const take = (proposal: StopChangeProposal) => setAnswered({ proposal, over: known?.id });

  const search = () =>
    perform(async () => {
      const text = address.trim();
      // Spaces don't count: " a " trims to one character and is turned away before any request.
      if (text.length < SHORTEST_SEARCH) throw new Error('Escribe la dirección completa.');
      const path = `/maps/geocode?address=${encodeURIComponent(text)}`;
      const found = foundPlaces(await read(path, { retry: false }));
      // Set before the check below, so a search without results also clears the earlier places.
      setPlaces(found);
      if (found.length === 0) throw new Error('No encontramos una dirección. Incluye la ciudad.');
    });

  // The name of a saved place is private, so the driver only gets its address.
  const quote = ({ lat, lng, label }: FoundPlace) =>
    perform(
      async () => {
        const path = ridePath(ride.id, 'stop-change', 'quote');
        take(await tell<StopChangeProposal>(path, { lat, lng, label }, { once: true }));
        setPlaces([]);
        // The quote has already been stored, so a failed reload must not turn it into a failed
        // action.
        await refresh().catch(() => undefined);
      },
      (later) => proposalOf(later)?.id !== known?.id,
    );

  function decide(decision: 'REQUEST' | 'CANCEL') {
    if (!shown) return;
    // Fixed here, so the later check looks for the proposal that was decided on, even if the ride
    // has a newer one by then.
    const { id: proposalId } = shown;
    void perform(
      async () => {
        const path = ridePath(ride.id, 'stop-change');
        const body = { proposalId, decision };
        take(await tell<StopChangeProposal>(path, body, { once: true }));
        await refresh().catch(() => undefined);
        // Reached only if the decision was sent; after a failure the panel stays open.
        setOpen(false);
      },
      (later) => {
        const { id, status } = proposalOf(later) ?? {};
        if (id !== proposalId) return false;
        // After a lost answer, a cancellation needs exactly CANCELLED, while a request counts as
        // done once the proposal is no longer QUOTED.
        return decision === 'CANCEL' ? status === 'CANCELLED' : status !== 'QUOTED';
      },
    );
  }

  return {
    shown,
    live: isLiveProposal(shown, now) ? shown : null,
    now,
    isOpen,
    open() {
      clearError();
      setOpen(true);
    },
    close: () => setOpen(false),
    address,
    type(text: string) {
      setAddress(text);
      // The places belong to the previous text, so one of them can't be quoted under a new
      // address.
      setPlaces([]);
    },
    places,
    busy,
    error,
    clearError,
    search,
    quote,
    decide,
  };
}

export type StopChange = ReturnType<typeof useStopChange>;
