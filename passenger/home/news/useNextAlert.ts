import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';

import { read } from '@/core/api/read';
import { settled } from '@/core/api/settled';
import { tell } from '@/core/api/tell';
import { passengerKeys } from '@/core/data/keys';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { useAction } from '@/core/tools/useAction';
import type { NextInterest } from '@/domain/rides';
import { isInterestFor } from '@/passenger/ride/nextInterest';

import type { Home } from '../useHome';
import { createDemoAlert, demoTarget } from './demoAlert';
import { type AlertWishes, alertText, FOUND, foundUnit, SEARCHING } from './nextAlertRules';

const PATH = '/client/kelto/next-interest';
const POLL_MS = 10_000;

const readInterest = () => read<NextInterest | null>(PATH, { retry: false });

/** Tells the service to stop watching for a vehicle. */
export const endInterest = () =>
  settled(tell(PATH, {}, { method: 'DELETE', once: true }), async () =>
    (await readInterest()) ? undefined : true,
  );

export type NextAlert = ReturnType<typeof useNextAlert>;

/**
 * Announces when a suitable vehicle is coming. It doesn't reserve a seat. The service watches for
 * the vehicle or, on the trayecto of a trial run, the home itself.
 */
export function useNextAlert(home: Home, userId: string) {
  const cache = useQueryClient();
  const key = [...passengerKeys.nextInterest, userId];
  const [wishes, setWishes] = useState<AlertWishes>({ seats: 1, comfort: 'ANY', minutes: 15 });
  const [isOpen, setIsOpen] = useState(false);
  const { busy, error, setError, run } = useAction();
  const query = useScreenQuery({
    queryKey: key,
    queryFn: readInterest,
    enabled: userId !== '',
    staleTime: 0,
    refetchInterval: POLL_MS,
    retry: false,
  });

  const { shown, position, now } = home;
  // A refusal may ask for the other direction. It would be wrong there, and also when the map is
  // opened again somewhere else.
  const toward = home.choices.isMapExpanded ? shown.targetZoneId : undefined;
  const [before, setBefore] = useState(toward);
  if (before !== toward) {
    setBefore(toward);
    if (before !== undefined) setError('');
  }
  const interest = query.data && query.data.expiresAt > now ? query.data : null;
  const { isDemoRoute } = shown;
  // If the app is opened with an active alert, as from its notification, show the direction of that
  // alert. The passenger can then request a seat there.
  const { flows } = home.asked;
  const isLineKnown = home.isLocated && flows.isSuccess && !flows.isPlaceholderData;
  const [isOpened, setIsOpened] = useState(false);
  if (!isOpened && query.isSuccess && isLineKnown) {
    setIsOpened(true);
    if (interest && !home.choices.direction) {
      const { routeId, targetZoneId, lat: latitude, lng: longitude } = interest;
      // Treat the direction as chosen where the alert was set. If the passenger has gone to another
      // trayecto since, the home shows that one.
      home.choose({ direction: { routeId, targetZoneId }, chosenAt: { latitude, longitude } });
    }
  }
  const [demoAlert] = useState(createDemoAlert);
  const demo = useStore(demoAlert.store);
  useEffect(() => demoAlert.look(home, userId));

  const active = isDemoRoute ? demo.alert : interest;
  const found = isDemoRoute
    ? home.units.find(({ id }) => id === demo.foundId)
    : interest
      ? foundUnit(home, interest)
      : undefined;
  const text = isDemoRoute ? (found ? FOUND : SEARCHING) : interest && alertText(home, interest);
  const isPossible =
    Boolean(isDemoRoute ? demoTarget(home) : shown.targetZoneId && shown.approachRoute) &&
    home.isLocated &&
    userId !== '' &&
    home.isRideKnown &&
    !home.ride;

  /**
   * Caches the new state. Answers that are still on their way don't know about it, so they are
   * cancelled.
   */
  async function keep(next: NextInterest | null) {
    await cache.cancelQueries({ queryKey: key });
    cache.setQueryData(key, next);
  }

  const clear = () =>
    run(async () => {
      demoAlert.clear();
      if (isDemoRoute) return;
      if (active) await endInterest();
      await keep(null);
    }, 'No se pudo cancelar el aviso.');

  return {
    query,
    interest,
    active,
    found,
    text: (active && text) || '',
    isPossible,
    wishes,
    wish: (changes: Partial<AlertWishes>) => setWishes({ ...wishes, ...changes }),
    isOpen: isOpen && isPossible,
    setIsOpen,
    busy,
    message: error || (isDemoRoute ? demo.message : ''),
    clear,

    activate: () =>
      run(async () => {
        if (isDemoRoute) {
          demoAlert.start(home, userId, wishes);
          setIsOpen(false);
          return;
        }
        const { latitude: lat, longitude: lng } = position;
        const { approachRoute, targetZoneId } = shown;
        const body = { routeId: approachRoute?.id, targetZoneId, lat, lng, ...wishes };
        const answer = await settled(tell<NextInterest>(PATH, body, { once: true }), async () => {
          const known = await readInterest();
          return isInterestFor(known, body) ? known : undefined;
        });
        await keep(answer);
        setIsOpen(false);
      }, 'No se pudo activar el aviso.'),

    /** Shows the vehicle that was found, and ends the alert. */
    openFound() {
      if (!active || !found) {
        setError('La disponibilidad cambió. Revisa el mapa.');
        return;
      }
      const isHidden = !home.visibleUnits.some(({ id }) => id === found.id);
      home.choose({
        foundSeats: { unitId: found.id, seats: active.seats },
        ...(isHidden && { comfort: 'ANY', sense: 'BOTH' }),
      });
      home.selectUnit(found.id);
      void clear();
    },
  };
}
