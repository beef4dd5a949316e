/*
 * Plays through what a driver sees and presses about a passenger aboard: a request to get off, and
 * a proposal to change the drop-off. Each test first brings a ride aboard, then writes the request
 * straight into the simulated service's world, and only then opens a small screen that loads the
 * journey. Buttons are found by their Spanish text, and results are checked on the screen, in the
 * ride object or in the number of calls. All tests share one service, and the ride they hold shows
 * what the service has changed.
 */
import { fireEvent, screen, waitFor } from 'expo-router/testing-library';
import { useEffect, useState } from 'react';

import { boardPassenger } from '@/backend/rides/rides';
import { nearestOnLine } from '@/domain/geometry';
import type { KeltoJourney } from '@/domain/journeys';
import type { StopChangeProposal } from '@/domain/rides';
import {
  acceptKeltoJourneyCandidate,
  arriveKeltoStop,
  getActiveKeltoJourney,
} from '@/driver/journey/journeyInterface';
import { askAt, goToWork, line, UNIT_ID, UNIT_PATH } from '@/testing/driverAtWork';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { DriverStopChange } from './DriverStopChange';
import { DriverStopRequest } from './DriverStopRequest';

/**
 * Shared by the whole file: its `world` holds the rides that tests change directly, and its
 * `faults` can lose an answer or count the calls to a path.
 */
const service = serviceInTests();

/** Shows the passenger's requests, as the operation screen would. */
function Operation() {
  const [journey, setJourney] = useState<KeltoJourney | null>(null);
  // The cards receive this to load the journey again. The component itself loads only once, when
  // it mounts.
  const refresh = () => getActiveKeltoJourney(UNIT_ID).then(setJourney);
  // `void` makes the effect return undefined. React would otherwise take the promise for a cleanup
  // function.
  useEffect(() => void getActiveKeltoJourney(UNIT_ID).then(setJourney), []);
  // Until the journey has loaded, or if there is none, the list is empty and nothing is shown. The
  // tests board a single passenger, so the first is enough.
  const [passenger] = journey?.passengers ?? [];
  if (!passenger) return null;
  const { requestId, request } = passenger;
  const { stopRequest, stopChange } = request.quickTarget;
  const card = { unitId: UNIT_ID, requestId, refresh, disabled: false };
  return (
    <>
      {stopRequest && <DriverStopRequest {...card} notice={stopRequest} onDrop={() => {}} />}
      {stopChange && (
        <DriverStopChange {...card} name={passenger.passengerName} proposal={stopChange} />
      )}
    </>
  );
}

/**
 * The order matters: the unit must be at work before it can accept the ride, accepting yields the
 * stops, and the passenger boards after the arrival at the first one.
 */
async function passengerAboard() {
  await goToWork();
  const ride = askAt(service, 'pasajera', 12, { paymentMethod: 'CASH' });
  const { stops } = await acceptKeltoJourneyCandidate(UNIT_ID, ride.id);
  await arriveKeltoStop(UNIT_ID, stops[0]?.id ?? '');
  boardPassenger(service.world, ride);
  return ride;
}

/**
 * `getByText` throws at once if the text is missing, so tests wait with `findByText` before
 * pressing something that is still loading.
 */
const press = (text: string) => fireEvent.press(screen.getByText(text));
const isGone = (text: string) =>
  waitFor(() => expect(screen.queryByText(text)).not.toBeOnTheScreen());

test('a request to get off can be acknowledged, and disappears if it has been withdrawn', async () => {
  const ride = await passengerAboard();
  const notice = { id: 'aviso-1', mode: 'NEXT', requestedAt: 1 } as const;
  service.world.rides.update(ride, { stopRequest: { ...notice, status: 'REQUESTED' } });
  await openScreen('operation', Operation);
  await screen.findByText('Próxima parada segura · Aviso nuevo');
  press('Reconocer aviso');
  await screen.findByText('Próxima parada segura · Aviso reconocido');
  expect(screen.queryByText('Reconocer aviso')).toBeNull();

  // Only the service knows of the withdrawal so far, so the card still offers its buttons. The
  // answer pressed next meets a cancelled request, and the card has to go.
  service.world.rides.update(ride, { stopRequest: { ...notice, status: 'CANCELLED' } });
  press('No, sigue a bordo');
  await isGone('Sí, bajó');
});

test('an answer about a marked stop counts even if its receipt was lost', async () => {
  const ride = await passengerAboard();
  const place = line[40]!;
  // A marked point also carries its distance in metres along the line, worked out here from the
  // line's own geometry.
  const point = { ...place, along: nearestOnLine(line, place).alongMeters };
  const notice = { id: 'aviso-1', mode: 'POINT', requestedAt: 1, point } as const;
  service.world.rides.update(ride, { stopRequest: { ...notice, status: 'REQUESTED' } });
  await openScreen('operation', Operation);
  await screen.findByText('Punto de bajada marcado · Aviso nuevo');
  press('Reconocer aviso');
  await screen.findByText('Punto de bajada marcado · Aviso reconocido');
  // A function, so that each check looks up the button as it is rendered at that moment.
  const stay = () => screen.getByRole('button', { name: 'No, sigue a bordo' });
  expect(stay()).toBeEnabled();
  // The next call to this path loses its answer. The button must still end up disabled, as after a
  // received answer, and no error may appear.
  service.faults.next(`${UNIT_PATH}/ride-requests/${ride.id}/stop-request`, { lostAnswer: true });
  press('No, sigue a bordo');
  await waitFor(() => expect(stay()).toBeDisabled());
  expect(screen.queryByText(/No pudimos/)).toBeNull();

  // The vehicle comes to the marked stop.
  const there = { status: 'REQUESTED', isAskedAgain: false, isStillAboard: false } as const;
  // The later spreads win: the marked point is kept, while status, flags and id are replaced. With
  // the new request the driver can answer again, but there is nothing left to acknowledge.
  service.world.rides.update(ride, { stopRequest: { ...ride.stopRequest!, ...there, id: 'otro' } });
  await screen.findByText('Punto de bajada marcado · Ya llegaste');
  expect(stay()).toBeEnabled();
  expect(screen.queryByText('Reconocer aviso')).toBeNull();
});

/**
 * An open proposal whose figures agree: 75 cents plus 50 extra make 125. It expires a minute after
 * the call, and `changes` come last so that they win.
 */
const proposal = (changes: Partial<StopChangeProposal>): StopChangeProposal => ({
  id: 'cambio-1',
  status: 'REQUESTED',
  dest: { lat: 9.75, lng: -63.17, label: 'Hospital' },
  extraCents: 50,
  oldTotalCents: 75,
  newTotalCents: 125,
  seconds: 200,
  expiresAt: Date.now() + 60_000,
  itinerary: { plannedBranches: 1, remainingBranchSeconds: 200, affectedStops: 0 },
  otherPassengers: 0,
  ...changes,
});

test('accepting a request changes the drop-off, and its surcharge is confirmed only after a question', async () => {
  const ride = await passengerAboard();
  const paymentPlan = { kind: 'CASH_EXTRA', method: 'CASH', exchangeRate: 36.5 } as const;
  service.world.rides.update(ride, { stopChange: proposal({ paymentPlan }) });
  await openScreen('operation', Operation);
  // The 50 cents appear as $0.50, and 200 seconds, or 3.33 minutes, are rounded up to 4.
  await screen.findByText('Hospital · +$0.50 · Hasta 4 min');
  press('Aceptar');
  await screen.findByText('Recargo pendiente de cobro');
  screen.getByText('Pasajera Kelto');
  expect(ride.destination.label).toBe('Hospital');

  const path = `${UNIT_PATH}/ride-requests/${ride.id}/stop-change`;
  press('Confirmar recargo recibido');
  // $0.50 at a rate of 36.5 makes Bs. 18.25.
  await screen.findByText('¿Recibiste Bs. 18.25 por el desvío? El viaje original ya está pagado.');
  press('Cancelar');
  await isGone('Confirmar solo el recargo');
  // The one call is the acceptance. Opening the question and cancelling it has sent nothing.
  expect(service.faults.calls(path)).toBe(1);

  press('Confirmar recargo recibido');
  await screen.findByText('Recibí el recargo');
  press('Recibí el recargo');
  await waitFor(() => expect(ride.stopChange?.surcharge?.status).toBe('PAID'));
});

test('a driver who accepts a request is told if the passenger’s balance is too low', async () => {
  const ride = await passengerAboard();
  const paymentPlan = {
    kind: 'WALLET_EXTRA',
    method: 'KELTO_BALANCE',
    exchangeRate: 36.5,
  } as const;
  // 900,000 cents are $9,000, more than the passenger's balance holds. The refusal must leave the
  // destination unchanged.
  service.world.rides.update(ride, { stopChange: proposal({ paymentPlan, extraCents: 900_000 }) });
  await openScreen('operation', Operation);
  await screen.findByText('Solicitud de cambio de parada');
  press('Aceptar');
  await screen.findByText('Tu pasajero no tiene saldo suficiente para el cambio.');
  expect(ride.destination.label).not.toBe('Hospital');
});

test('an open request disappears by itself once it has expired', async () => {
  const ride = await passengerAboard();
  // Long enough for the card to appear first. Nothing is pressed or updated afterwards, so only
  // the passing of time can remove it.
  const expiresAt = Date.now() + 1500;
  service.world.rides.update(ride, { stopChange: proposal({ expiresAt }) });
  await openScreen('operation', Operation);
  await screen.findByText('Solicitud de cambio de parada');
  await isGone('Solicitud de cambio de parada');
});
