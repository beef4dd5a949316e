import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';

import { journeyOf } from '@/backend/journeys/journeys';
import { stopUnit } from '@/backend/units/units';
import { KeltoThemeProvider } from '@/passenger/kit/KeltoThemeProvider';
import { LiveRideContext } from '@/passenger/ride/live/rideContext';
import { openPlanner } from '@/testing/passengerPlan';
import { serviceInTests } from '@/testing/serviceInTests';
import { alongRoute } from '@/testing/workingUnit';

import { PlanDialogs } from '../face/PlanDialogs';
import type { Planner } from '../planner';
import { PlannerContext } from '../plannerContext';
import { isQuoteValid } from '../quoteFigures';
import { Wizard } from './Wizard';

const service = serviceInTests();

const show = (planner: Planner) =>
  render(
    <KeltoThemeProvider>
      <PlannerContext value={planner}>
        <LiveRideContext value={planner.live}>
          <Wizard isOpen>{null}</Wizard>
          <PlanDialogs />
        </LiveRideContext>
      </PlannerContext>
    </KeltoThemeProvider>,
  );

test('a new step, the form for a place, and a button with a new meaning ignore a second tap', async () => {
  const { planTrip, actions, planner } = await openPlanner(service);
  await planTrip();
  actions.goToStep(1);
  show(planner);
  const shields = () => screen.queryAllByTestId('first-moment', { includeHiddenElements: true });
  const untilRested = () => waitFor(() => expect(shields().length).toBe(0), { timeout: 2000 });
  await untilRested();
  act(() => actions.toggleSaveForm());
  screen.getByLabelText('Guardar lugar');
  expect(shields()).toHaveLength(1);
  await untilRested();
  for (const [step, label] of [
    [2, 'Continuar'],
    [4, 'Buscar Kelto'],
  ] as const) {
    act(() => actions.goToStep(step));
    screen.getByLabelText(label);
    expect(shields()).toHaveLength(2);
    await untilRested();
  }
});

test('the planner says whether a search makes sense while no suitable vehicle is coming', async () => {
  const { planTrip, actions, planner } = await openPlanner(service);
  await planTrip();
  const { world } = service;
  const unit = world.units.get('unidad-mixta')!;
  world.journeys.update(journeyOf(world, unit)!, { manualFull: true });
  actions.goToStep(2);
  show(planner);
  await screen.findByText(/Sin unidad compatible confirmada ahora. Puedes buscar o programar.$/);
  stopUnit(world, unit);
  act(() => actions.chooseSeats(2));
  await screen.findByText('Sin unidad compatible confirmada ahora. Puedes programar.');
});

test('the meeting point has its own pin on its map, as browsers draw none by themselves', async () => {
  const { planTrip, actions, planner } = await openPlanner(service);
  await planTrip();
  actions.goToStep(2);
  show(planner);
  fireEvent.press(await screen.findByText('Ver punto de encuentro en el mapa'));
  screen.getByLabelText('Punto de recogida');
});

test('the last step says how far the destination is from where the passenger gets off', async () => {
  const { planTrip, actions, planner, plan } = await openPlanner(service);
  await planTrip();
  const { lat, lng } = alongRoute(4000);
  const away = { lat: lat + 0.01, lng };
  await actions.chooseSavedPlace({ id: 'tía', label: 'Tía', address: '', kind: 'CUSTOM', ...away });
  await waitFor(() => expect(isQuoteValid(plan())).toBe(true));
  actions.goToStep(4);
  show(planner);
  await screen.findByText(/^En un punto seguro del trayecto · \d+ min a pie$/);
});

test('on a slow connection, the price stays visible, and the balance is only reserved with the ride', async () => {
  const { planTrip, actions, planner, plan, ride } = await openPlanner(service);
  await planTrip('KELTO_BALANCE');
  await waitFor(() => expect(plan().isQuoting).toBe(false));
  show(planner);
  const price = /^Reservaremos \$0\.75 de tu Saldo Kelto/;
  screen.getByText(price);
  service.faults.always('/client/ride-requests/preview', { delayMs: 300 });
  let sent: Promise<unknown> = Promise.resolve();
  act(() => {
    sent = actions.requestRide();
  });
  expect(plan().isQuoting).toBe(true);
  screen.getByText(price);
  expect(screen.queryByText('Calculando…')).toBeNull();
  expect(screen.getByLabelText('Buscar Kelto')).toBeBusy();

  await screen.findByText('Encontrando el mejor conductor');
  expect(ride().ride).toBeNull();
  screen.getByText('Preparando el pago de tu viaje.');
  expect(screen.queryByText(/quedó reservado/)).toBeNull();
  await act(() => sent);
  expect(ride().ride).toMatchObject({ paymentStatus: 'HELD' });
});
