import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { type ComponentType, useEffect, useState } from 'react';
import { StyleSheet } from 'react-native';

import { answerStopChange, answerStopRequest } from '@/backend/journeys/stopChanges';
import type { RideWishes } from '@/backend/rides/ride';
import { boardPassenger, createRide, matchRide } from '@/backend/rides/rides';
import { askEverybodyAboard } from '@/backend/rides/routeReview';
import { sampleRide } from '@/backend/seeds/sampleRide';
import { read } from '@/core/api/read';
import { passengerQueries } from '@/core/data/queryClient';
import { locationControls } from '@/device/location/index.simulated';
import type { RideRequest } from '@/domain/rides';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';
import { workingUnit } from '@/testing/workingUnit';

import { PassengerDetourReview } from './PassengerDetourReview';
import { PassengerDropoff } from './PassengerDropoff';
import { PassengerStopChange } from './PassengerStopChange';
import { PassengerStopRequest } from './PassengerStopRequest';
import { TripConfirmations } from './TripConfirmations';
import type { TripProps } from './useTripAction';

const service = serviceInTests();

const { setTimeout: wait } = globalThis;
afterEach(() => {
  globalThis.setTimeout = wait;
});

/** Shortens the time limits of calls. */
function endWaitsEarly() {
  const limits = [8000, 15_000, 20_000];
  const hurried = (task: () => void, ms = 0) => wait(task, limits.includes(ms) ? 300 : ms);
  // Don't use a Jest mock here: the testing library would mistake it for fake timers.
  globalThis.setTimeout = hurried as typeof setTimeout;
}

const FREE: Partial<RideWishes> = { destination: { label: 'Donde pida' }, corridorDropoff: null };

/** Opens one component about the trip, for a passenger who is aboard. */
async function openAboard(Piece: ComponentType<TripProps>, wishes: Partial<RideWishes> = FREE) {
  const { world } = service;
  const ride = createRide(world, 'cuenta-pasajera', sampleRide(wishes));
  const unit = workingUnit(service);
  matchRide(world, ride, unit);
  boardPassenger(world, ride);
  const path = `/client/ride-requests/${ride.id}`;
  let readAgain = async () => {};

  function Trip() {
    const [shown, setShown] = useState<RideRequest>();
    readAgain = async () => setShown(await read<RideRequest>(path));
    useEffect(() => void readAgain(), []);
    return shown && <Piece ride={shown} refresh={readAgain} />;
  }
  await openScreen('passenger/trip', Trip, {
    as: 'pasajera@example.com',
    neighbours: ['passenger/(tabs)/wallet/index'],
  });
  return { ride, unit, path, readAgain: () => act(readAgain) };
}
const press = async (name: string | RegExp) =>
  fireEvent.press(await screen.findByRole('button', { name, disabled: false }));
const noFailure = () => expect(screen.queryByRole('alert')).toBeNull();

describe('a stop request', () => {
  const place = { latitude: 9.75, longitude: -63.17 };
  const Piece = (props: TripProps) => (
    <PassengerStopRequest {...props} route={[place]} center={place} color="#18A653" />
  );
  const askForNext = async () => {
    await press('Próxima parada segura');
    await press('Avisar');
  };

  test('counts if only its answer was lost, and the next one gets an id of its own', async () => {
    const { ride, path, readAgain } = await openAboard(Piece);
    service.faults.next(`${path}/stop-request`, { lostAnswer: true });
    await askForNext();
    await screen.findByText('Parada solicitada');
    noFailure();

    const noticeId = ride.stopRequest?.id ?? '';
    answerStopRequest(service.world, ride, { action: 'CONTINUES', noticeId });
    await readAgain();
    // It counts even if the ride can't be loaded after it.
    service.faults.always(path, { status: 503 });
    await askForNext();
    await screen.findByRole('button', { name: 'Cancelar aviso', disabled: false });
    noFailure();
    service.faults.clear();
    expect(ride.stopRequest?.status).toBe('REQUESTED');
    await press('Cancelar aviso');
    await screen.findByText('¿Dónde quieres bajar?');
    expect(ride.stopRequest?.status).toBe('CANCELLED');
  });

  test('keeps its id when it has to be sent again', async () => {
    const { ride, path } = await openAboard(Piece);
    service.faults.next(`${path}/stop-request`, { lostAnswer: true });
    service.faults.next(path, { status: 503 });
    await askForNext();
    await screen.findByRole('alert');
    const first = ride.stopRequest?.id;
    await askForNext();
    await screen.findByText('Parada solicitada');
    expect(ride.stopRequest?.id).toBe(first);
    noFailure();
  });
});

describe('the passenger says', () => {
  test('that the fare is paid, and is asked again when it has changed', async () => {
    const { ride, path, readAgain } = await openAboard(TripConfirmations);
    service.faults.next(`${path}/trip-confirmation`, { lostAnswer: true });
    await press('Ya pagué');
    await screen.findByText('Avisaste que pagaste');
    noFailure();
    service.world.rides.update(ride, { extraUsdCents: 100 });
    await readAgain();
    await screen.findByRole('button', { name: 'Aún no' });
  });

  test('that the fare isn’t paid yet, and a second tap doesn’t say the opposite', async () => {
    const { ride } = await openAboard(TripConfirmations);
    const shield = () => screen.queryByTestId('first-moment', { includeHiddenElements: true });
    await waitFor(() => expect(shield()).not.toBeOnTheScreen());
    await press('Aún no');
    // "Ya pagué" is now where the passenger has tapped.
    await screen.findByText(/Recuerda pagar antes de retirarte/);
    expect(shield()).not.toBeNull();
    expect(ride.confirmation.payment?.answer).toBe(false);
  });

  test('that they have arrived, even if the ride can’t be loaded after that', async () => {
    const { ride, path } = await openAboard(TripConfirmations, {});
    await press('Sí, ya llegué');
    service.faults.next(path, { status: 503 });
    await press('Sí, ya llegamos');
    await screen.findByText('Llegada informada');
    expect(ride.confirmation.arrival?.answer).toBe(true);
  });
});

describe('a passenger with a free drop-off', () => {
  test('tells the driver that they have got off, and learns if that wasn’t recorded', async () => {
    const { ride, path } = await openAboard(PassengerDropoff);
    const body = JSON.stringify({ ok: true, data: { status: 'AWAITING_DRIVER' } });
    service.faults.next(`${path}/confirm-dropoff`, { status: 200, body });
    await press(/^Ya me bajé/);
    await press('Ya nos bajamos');
    await screen.findByText('No pudimos verificar la confirmación.');
    expect(ride.dropoffReportedAt).toBeNull();

    service.faults.next(`${path}/confirm-dropoff`, { lostAnswer: true });
    await press(/^Ya me bajé/);
    await press('Ya nos bajamos');
    await screen.findByText('Aviso de bajada enviado');
    noFailure();
  });

  test('can try again after a connection that hangs', async () => {
    const { path } = await openAboard(PassengerDropoff);
    endWaitsEarly();
    service.faults.always(new RegExp(`^${path}`), { delayMs: 600_000 });
    await press(/^Ya me bajé/);
    await press('Ya nos bajamos');
    await screen.findByText('Enviando aviso…');
    await screen.findByText(/^La conexión tardó demasiado/);

    service.faults.clear();
    await press(/^Ya me bajé/);
    await press('Ya nos bajamos');
    await screen.findByText('Aviso de bajada enviado');
  });

  const detect = async () => fireEvent.press(await screen.findByRole('switch'));

  test('can let the phone detect the drop-off, after which the ride is loaded again', async () => {
    locationControls.setPermission('granted', 'undetermined');
    const { path } = await openAboard(PassengerDropoff);
    const reads = service.faults.calls(path);
    const body = JSON.stringify({ ok: true, data: { status: 'COMPLETED' } });
    service.faults.next(`${path}/location`, { body });
    await detect();
    await screen.findByText(/^Detección activa/);
    await waitFor(() => expect(service.faults.calls(path)).toBe(reads + 1));
  });

  test('learns that the phone has no position', async () => {
    locationControls.setPermission('denied', 'denied');
    const { path } = await openAboard(PassengerDropoff);
    await detect();
    await screen.findByText('GPS no disponible. Puedes confirmar manualmente.');
    expect(service.faults.calls(`${path}/location`)).toBe(0);
  });
});

test('a passenger is asked about a detour only once, even if the answer to their reply is lost', async () => {
  const { ride, unit, path } = await openAboard((props) => (
    <PassengerDetourReview requestId={props.ride.id} />
  ));
  const known = () => passengerQueries.getQueryData(['route-review', ride.id]);
  await waitFor(() => expect(known()).toEqual({ review: null }));
  askEverybodyAboard(service.world, unit);
  await act(() => passengerQueries.refetchQueries({ queryKey: ['route-review'] }));
  service.faults.next(`${path}/route-review`, { status: 409, message: 'Hoy no.' });
  await press('No estoy seguro');
  await screen.findByText('Hoy no.');

  service.faults.next(`${path}/route-review`, { lostAnswer: true });
  await press('No solicité ningún cambio');
  await screen.findByText('Respuesta recibida por KELTO. Tu tarifa no ha cambiado.');
  expect(ride.routeReview?.answer).toBe('NO_REQUEST');
});

describe('another place to get off', () => {
  async function searchFor(text: string) {
    await press(/^Cambiar parada/);
    fireEvent.changeText(await screen.findByLabelText('Dirección, ciudad'), text);
    await press('Buscar dirección');
  }

  async function askForHospital() {
    await searchFor('Hospital');
    await press(/Seleccionar y cotizar$/);
    await press('Autorizar recargo y solicitar');
  }

  test('is typed above the keyboard', async () => {
    await openAboard(PassengerStopChange);
    await press(/^Cambiar parada/);
    const field = await screen.findByLabelText('Dirección, ciudad');
    // The dialog makes room with padding, which a view with an absolute position ignores.
    const dialog = screen.getByLabelText('Cambiar parada');
    for (let view = field.parent; view && view !== dialog; view = view.parent) {
      expect(StyleSheet.flatten(view.props.style)?.position).not.toBe('absolute');
    }
  });

  test('is priced, requested and accepted, even if answers are lost', async () => {
    const { ride, path, readAgain } = await openAboard(PassengerStopChange);
    service.faults.next(`${path}/stop-change/quote`, { lostAnswer: true });
    service.faults.next(`${path}/stop-change`, { lostAnswer: true });
    await askForHospital();
    await screen.findByText(/^El conductor debe aceptar/);
    noFailure();
    await press('Cerrar');
    await screen.findByText(/^Esperando al conductor · \$/);

    const decision = { proposalId: ride.stopChange?.id ?? '', decision: 'ACCEPT' } as const;
    answerStopChange(service.world, ride, decision);
    await readAgain();
    await screen.findByText('Cambio de parada autorizado');
  });

  test('can be the passenger’s home, whose name the driver doesn’t get', async () => {
    const { ride } = await openAboard(PassengerStopChange);
    const { savedPlaces } = service.world.accounts.find('pasajera@example.com')!;
    const { lat, lng, address } = savedPlaces.find(({ kind }) => kind === 'HOME')!;
    await searchFor('casa');
    await press(/Casa · Avenida Juncal/);
    await screen.findByText(/^Nuevo total/);
    expect(ride.stopChange?.dest).toMatchObject({ lat, lng, label: address });
  });

  test('can be requested again if the driver never answered', async () => {
    const { ride, readAgain } = await openAboard(PassengerStopChange);
    await askForHospital();
    await screen.findByText(/^Esperando al conductor · \$/);
    const first = ride.stopChange?.id;
    await act(() => service.clock.advance(121_000));
    await readAgain();
    await screen.findByText('El cambio venció. Conservas tu parada y tarifa original.');
    await askForHospital();
    await screen.findByText(/^Esperando al conductor · \$/);
    expect(ride.stopChange?.id).not.toBe(first);
  });
});
