import { waitFor } from '@testing-library/react-native';
import { setTimeout as pause } from 'node:timers/promises';

import { takeStep } from '@/backend/dev/rideLevers';
import type { Ride } from '@/backend/rides/ride';
import { cancelRide, confirmCash } from '@/backend/rides/rides';
import { decideStopChange, quoteStopChange } from '@/backend/rides/stopChange';
import { api } from '@/core/api/client';
import { driverKeys } from '@/core/data/keys';
import { driverQueries } from '@/core/data/queryClient';
import { takeDialogPresenter } from '@/core/ui/dialogs';
import { backButtonControls } from '@/device/back-button/index.simulated';
import { locationControls } from '@/device/location/index.simulated';
import { openPageControls } from '@/device/open-page/index.simulated';
import { reachabilityControls } from '@/device/reachability/index.simulated';
import { resetPhone } from '@/device/simulated/phone';
import { venezuelaTime } from '@/domain/venezuelaTime';
import { paymentDuePassengers } from '@/driver/journey/figures';
import { getStoredWorkZone } from '@/driver/journey/workZones';
import { askAt, line, post, signInDriver, UNIT_ID, UNIT_PATH } from '@/testing/driverAtWork';
import { standAt } from '@/testing/driverDay';
import { serviceInTests } from '@/testing/serviceInTests';

import {
  canAct,
  hasStopChange,
  isLeft,
  isOperable,
  isOwned,
  messageShown,
  newsOf,
  offersOf,
  requirementsOf,
  shownTrayecto,
  stageOf,
  topNotice,
} from './figures';
import { createWebOperation } from './operation';

jest.setTimeout(90_000);
const service = serviceInTests();
const DRIVER = { owner: 'cuenta-mixta', hasPhoto: true };

const ends: (() => void)[] = [];
afterEach(() => ends.splice(0).forEach((end) => end()));

let heard = 0;

/** Opens a browser page that the driver is looking at. */
function openPage(unitId = UNIT_ID) {
  const operation = createWebOperation(DRIVER, { unitId });
  const { store, actions } = operation;
  const end = operation.start();
  ends.push(end);
  operation.focus(true);
  actions.showMap(true);
  const see = store.getState;
  const until = (check: () => unknown) =>
    waitFor(() => expect(check()).toBeTruthy(), { timeout: 15_000 });
  /** Sends an event instead of waiting for the regular refresh, which runs every five seconds. */
  const hearUntil = (check: () => unknown) => {
    operation.hear({ receivedAt: (heard += 1) });
    return until(check);
  };
  return { ...operation, see, until, hearUntil, end };
}

/** What the driver answers, in order. After that, they always say yes. */
const asked: string[] = [];
let lastMessage: string | undefined;
function answer(...choices: string[]) {
  asked.length = 0;
  ends.push(
    takeDialogPresenter(({ title, message, actions, settle }) => {
      asked.push(title);
      lastMessage = message;
      const yes = actions.find(({ role }) => role === 'primary' || role === 'danger');
      settle(choices.shift() ?? yes?.id ?? null);
    }),
  );
}

async function readyPage() {
  await signInDriver();
  locationControls.setPermission('granted', 'granted');
  await standAt(0);
  const page = openPage();
  answer();
  await page.until(() => page.see().trayectos.length > 0);
  const trayecto = page.see().trayectos.find(({ id }) => id === 'trayecto-t-01');
  if (trayecto) await page.actions.chooseTrayecto(trayecto);
  await page.until(() => requirementsOf(page.see()).length === 0);
  return page;
}

async function startDay() {
  const page = await readyPage();
  // A second press while the first one is under way asks and sends nothing.
  await Promise.all([page.actions.start(), page.actions.start()]);
  expect(page.see().message).toBe('Jornada iniciada. Esperando confirmación del GPS.');
  await page.until(() => isOperable(page.see()));
  return page;
}

test('a page that is opened while the service is unavailable finds the running workday by itself', async () => {
  const { end } = await startDay();
  end();
  // The home has chosen another unit than the one at work.
  const { units } = service.world;
  units.add({ ...units.get(UNIT_ID)!, id: 'unidad-otra', workday: null });
  service.faults.next('/driver/me', { status: 503, message: 'Volvemos pronto.' });
  const { see, until, store } = openPage('unidad-otra');
  await until(() => see().message === 'Volvemos pronto.' && !see().loading);
  // The buttons stay in reach until there is something to show.
  const shown: boolean[] = [];
  ends.push(store.subscribe(({ loading, profile }) => shown.push(!loading || profile !== null)));
  await until(() => isOwned(see()));
  expect(shown).not.toContain(false);
  expect(see().message).toBe('');
});

test('lists that failed to load are loaded again, without changing what the driver has chosen', async () => {
  await signInDriver();
  const { units } = service.world;
  units.add({ ...units.get(UNIT_ID)!, id: 'unidad-otra', workday: null, routeId: 'trayecto-t-02' });
  const away = { status: 503, message: 'Volvemos pronto.' };
  service.faults.next('/driver/work-zones', away);
  service.faults.next('/driver/work-zones', away);
  const { see, until, store, actions } = openPage();
  await until(() => see().message === 'Zonas operativas: Volvemos pronto.' && !see().loading);
  actions.chooseUnit('unidad-otra');
  const loads: boolean[] = [];
  ends.push(store.subscribe(({ loading }) => loads.push(loading)));
  await until(() => see().zones.length > 0);
  expect(see()).toMatchObject({ unitId: 'unidad-otra', message: '' });
  expect(loads).not.toContain(true);
  await actions.loadSetup();
  expect(see().unitId).toBe('unidad-otra');

  // The map shows the trayecto of the next workday, not the unit's last one.
  await until(() => see().operation);
  const [first] = see().trayectos;
  expect(see().operation?.unit.route?.id).not.toBe(first?.id);
  expect(shownTrayecto(see())?.id).toBe(first?.id);
});

test('a whole day: start, an offer, boarding, cash, drop-off and the end', async () => {
  const { see, until, hearUntil, actions } = await startDay();
  expect(asked).toEqual(['¿En qué sentido comienzas?', 'Iniciar operación web']);
  expect(openPageControls.asksBeforeLeaving()).toBe(true);
  expect(backButtonControls.press()).toBe(true);
  expect(see().message).toBe('Pausa o finaliza tu jornada antes de salir del mapa.');
  actions.toggleAir();

  const ride = askAt(service, 'pasajera', 12);
  await hearUntil(() => offersOf(see())[0]);
  expect(see().bundle).toBeNull(); // the page shows a single request only once
  expect(see().announcements).toMatchObject([
    { words: expect.stringMatching(/^Nueva solicitud · /) },
  ]);
  expect(openPageControls.rings()).toBe(1);
  await actions.accept(offersOf(see())[0]!);
  await until(() => see().journey?.nextStop?.type === 'PICKUP' && isOperable(see()));
  expect(see().announcements).toEqual([]); // what the driver has accepted is no longer new

  await standAt(12);
  await until(() => canAct(see()));
  await actions.atStop(see().journey!.nextStop!, 'ARRIVE');
  // The buttons only work again once they are those of the next step.
  expect(see()).toMatchObject({ busy: false, journey: { nextStop: { status: 'ARRIVED' } } });
  await actions.atStop(see().journey!.nextStop!, 'COMPLETE');
  await until(() => ride.status === 'PICKED_UP' && isOperable(see()));

  const notice = { id: 'aviso', status: 'ACKNOWLEDGED', mode: 'NEXT', requestedAt: 1 } as const;
  service.world.rides.update(ride, { stopRequest: notice });
  await hearUntil(() => topNotice(see()));
  await actions.collect(ride.id);
  expect(see().message).toBe('Pago confirmado por KELTO.');
  expect(ride.paymentStatus).toBe('PAID');
  // The driver still has to say whether the passenger got off.
  expect(see().selectedPassengerId).toBe(ride.id);
  service.world.rides.update(ride, { stopRequest: null });

  await standAt(line.length - 1);
  await until(() => see().journey?.nextStop?.type === 'DROPOFF' && isOperable(see()));
  await actions.atStop(see().journey!.nextStop!, 'ARRIVE');
  await until(() => see().journey?.nextStop?.status === 'ARRIVED');
  await actions.atStop(see().journey!.nextStop!, 'COMPLETE');
  expect(ride.status).toBe('COMPLETED');

  driverQueries.setQueryData(driverKeys.finance, {});
  await actions.end();
  // If the driver leaves the page at once, the home doesn't show the old direction and earnings.
  expect(await getStoredWorkZone()).toBeNull();
  expect(driverQueries.getQueryState(driverKeys.finance)?.isInvalidated).toBe(true);
  expect(see().message).toMatch(/^Jornada finalizada/);
  await until(() => stageOf(see()) === 'setup');
  expect(openPageControls.asksBeforeLeaving()).toBe(false);
  expect(backButtonControls.press()).toBe(false);
  // The next workday may have another direction and no air conditioning.
  expect(requirementsOf(see())).toContain('Selecciona sentido con zona operativa');
  expect(see().airConditioning).toBe(false);
});

test('the message about unconfirmed cash disappears once the payment is confirmed', async () => {
  const { see, until, hearUntil, actions } = await startDay();
  const ride = askAt(service, 'pasajera', 12);
  await post(`${UNIT_PATH}/kelto-candidates/${ride.id}/accept`);
  takeStep(service.world, ride, 'BOARD');
  await hearUntil(() => paymentDuePassengers(see()).length === 1 && isOperable(see()));

  const confirm = `${UNIT_PATH}/kelto-stops/subida-${ride.id}/payment/confirm`;
  service.faults.next(confirm, { status: 503 });
  await actions.collect(ride.id);
  await until(() => isOperable(see()));
  expect(see().message).toMatch(/^El cobro aún no está confirmado/);

  // The cash was confirmed after all, and only the answer was lost.
  confirmCash(service.world, ride);
  await hearUntil(() => !see().message);
});

test('a request that comes back, and a cancelled pickup, are announced', async () => {
  const { see, hearUntil, actions, end } = await startDay();
  const ride = askAt(service, 'pasajera', 12);
  await hearUntil(() => offersOf(see())[0]);
  // The list is also empty for a moment after each action, and while it can't be loaded.
  await actions.setAutoDirection(true);
  service.faults.next(`${UNIT_PATH}/kelto-journey/candidates`, { status: 503 });
  await hearUntil(() => see().offersError);
  await hearUntil(() => offersOf(see())[0]);
  expect(openPageControls.rings()).toBe(1);

  await standAt(30);
  await hearUntil(
    () => see().operation?.unit.lat === line[30]?.lat && offersOf(see()).length === 0,
  );
  await standAt(0);
  await hearUntil(() => offersOf(see())[0]);
  expect(openPageControls.rings()).toBe(2);

  await post(`${UNIT_PATH}/kelto-candidates/${ride.id}/accept`);
  await hearUntil(() => see().journey?.nextStop);
  end(); // the driver looks at the home
  cancelRide(service.world, ride, 'Ya no.');
  const { see: seeAgain, until } = openPage();
  await until(() => seeAgain().announcements.length > 0);
  expect(seeAgain().announcements).toMatchObject([
    { words: expect.stringMatching(/^Viaje cancelado · /) },
  ]);
  expect(openPageControls.rings()).toBe(3);
});

test('a passenger who wants another drop-off is heard once', async () => {
  const { world } = service;
  const { see, hearUntil, actions } = await startDay();
  const home = { ...line[40]!, label: 'Casa' };
  const anywhere = { destination: { label: 'Donde me convenga' }, corridorDropoff: null };
  const ride = askAt(service, 'pasajera', 0, anywhere);
  for (const step of ['MATCH', 'ARRIVE', 'BOARD'] as const) takeStep(world, ride, step);
  const { id: proposalId } = quoteStopChange(world, ride, home);
  await hearUntil(() => see().journey?.passengers[0]?.status === 'BOARDED');
  expect(openPageControls.rings()).toBe(0); // the passenger is still reading the price
  decideStopChange(world, ride, { proposalId, decision: 'REQUEST' });
  await hearUntil(() => hasStopChange(see()));
  await actions.refresh();
  expect(openPageControls.rings()).toBe(1);
});

test('a passenger is only blamed if the driver has waited for them in vain', async () => {
  const { see, until, hearUntil, actions } = await startDay();
  const agreedAt = service.clock.now() + 13 * 60_000;
  const ride = askAt(service, 'pasajera', 12, { agreedAt });
  await hearUntil(() => offersOf(see())[0]);
  await actions.accept(offersOf(see())[0]!);
  await until(() => see().journey?.nextStop?.type === 'PICKUP' && isOperable(see()));
  // A driver who arrives early reads until when they would have to wait, and drives on.
  answer('cancel');
  await actions.atStop(see().journey!.nextStop!, 'ARRIVE');
  expect(lastMessage).toContain(venezuelaTime(new Date(agreedAt).toISOString()));
  const { id, passengerName } = see().journey!.nextStop!;
  expect(lastMessage).toContain(passengerName);
  await actions.cancelPickup(ride.id, id, passengerName);
  expect(ride).toMatchObject({ status: 'CANCELLED', missedBy: 'DRIVER' });
  await until(() => !see().journey?.nextStop);
  expect(openPageControls.rings()).toBe(1); // for the request, and not for what they did themselves

  const missing = askAt(service, 'postulante', 12);
  await post(`${UNIT_PATH}/kelto-candidates/${missing.id}/accept`);
  takeStep(service.world, missing, 'ARRIVE');
  service.world.rides.update(missing, { arrivedAt: service.clock.now() - 3 * 60_000 });
  await hearUntil(() => see().journey?.nextStop?.status === 'ARRIVED' && isOperable(see()));
  await actions.atStop(see().journey!.nextStop!, 'NO_SHOW');
  expect(missing.status).toBe('NO_SHOW');
});

test('the reason why an offer can’t be taken disappears once the next offer is shown', async () => {
  const { see, until, hearUntil, actions } = await startDay();
  const ride = askAt(service, 'pasajera', 12);
  askAt(service, 'sinfoto', 20);
  await hearUntil(() => offersOf(see()).length === 2);
  const gone = offersOf(see()).find(({ requestId }) => requestId === ride.id)!;
  cancelRide(service.world, ride, 'Ya no.');
  await actions.accept(gone);
  expect(see().message).toBe('Oferta no disponible.');
  await until(() => see().message === '');
  expect(offersOf(see())).toHaveLength(1);
});

test('requests to get off open one after the other, and never over a question', async () => {
  const { see, hearUntil, actions } = await startDay();
  const { rides } = service.world;
  const [first, next] = ['pasajera', 'vecindad-1'].map((who) => askAt(service, who, 0).id);
  const everybody = (action: (ride: Ride) => unknown) =>
    [first, next].forEach((id) => action(rides.get(id)!));
  for (const step of ['MATCH', 'ARRIVE', 'BOARD'] as const) {
    everybody((ride) => takeStep(service.world, ride, step));
  }
  let decline = () => {};
  ends.push(takeDialogPresenter(({ settle }) => (decline = () => settle(null))));
  const ending = actions.end();

  const notice = { status: 'REQUESTED', mode: 'NEXT', requestedAt: 1 } as const;
  everybody((ride) => rides.update(ride, { stopRequest: { id: `aviso-${ride.id}`, ...notice } }));
  await hearUntil(() => topNotice(see()) && canAct(see()));
  expect(see().selectedPassengerId).toBeNull();
  decline();
  await ending;
  expect(see().selectedPassengerId).toBe(first);
  actions.closePassenger();
  expect(see().selectedPassengerId).toBe(next);
});

test('problems with the connection, the map or the position are shown until they are solved', async () => {
  const { see, until, actions, store } = await startDay();
  const before = service.faults.calls(`${UNIT_PATH}/pause`);
  reachabilityControls.set(false);
  await actions.pause();
  expect(see().message).toBe('Abre el mapa de nuevo y comprueba tu conexión.');
  expect(service.faults.calls(`${UNIT_PATH}/pause`)).toBe(before);
  reachabilityControls.set(true);
  await until(() => messageShown(see()) === '' && isOperable(see()));

  // The connection is lost in the middle of the action.
  service.faults.next(`${UNIT_PATH}/operation`, { delayMs: 2000 });
  const pausing = actions.pause();
  await until(() => see().busy);
  reachabilityControls.set(false);
  await pausing;
  expect(see().message).toMatch(/^No pudimos conectar/);
  reachabilityControls.set(true);
  await until(() => see().message === '' && isOperable(see()));

  actions.showMap(false);
  await actions.setManualFull(true);
  expect(see().message).toBe('Recupera GPS, mapa y conexión antes de continuar.');
  actions.showMap(true);
  await until(() => see().message === '');

  service.faults.next(`${UNIT_PATH}/location`, { status: 503 });
  await standAt(3);
  await until(() => messageShown(see()) !== '');
  await standAt(4);
  await until(() => messageShown(see()) === '');

  // If the clock was set forward, positions have a future time until the service has answered.
  const capturedAt = new Date(Date.now() + 300_000).toISOString();
  store.setState({ fix: { ...see().fix!, capturedAt } });
  await standAt(5);
  await until(() => see().fix?.lat === line[5]?.lat && isOperable(see()));
});

test('a second page waits and takes over, but not a workday that another device has started', async () => {
  const first = await startDay();
  const second = openPage();
  await second.until(() => second.see().claim === 'taken');
  first.end();
  await second.until(() => isOperable(second.see()));

  await post(`${UNIT_PATH}/stop`);
  await post(`${UNIT_PATH}/start`, { routeId: 'trayecto-t-01', ...line[0] });
  await second.actions.pause();
  expect(second.see().message).toBe(
    'La jornada cambió en otro dispositivo. Actualiza antes de continuar.',
  );
  await second.until(() => stageOf(second.see()) === 'foreign');
});

test('the driver has to choose a direction again even if another device ended the last workday', async () => {
  const { see, actions } = await startDay();
  await post(`${UNIT_PATH}/stop`);
  await actions.refresh();
  expect(stageOf(see())).toBe('setup');
  expect(requirementsOf(see())).toContain('Selecciona sentido con zona operativa');
});

test('a workday belongs to this browser even if the answer to its start was lost', async () => {
  const starts = () => service.faults.calls(`${UNIT_PATH}/start`);
  const before = starts();
  service.faults.next(`${UNIT_PATH}/start`, { lostAnswer: true });
  const { see } = await startDay();
  expect(isOwned(see())).toBe(true);
  expect(starts()).toBe(before + 2);
});

test('a workday whose start was never answered belongs to this browser even after a reload', async () => {
  service.faults.next(`${UNIT_PATH}/start`, { lostAnswer: true });
  service.faults.next(`${UNIT_PATH}/start`, { lostAnswer: true });
  const first = await readyPage();
  await first.actions.start();
  first.end();
  const { see, until, actions } = openPage();
  await until(() => stageOf(see()) === 'missing');
  driverQueries.setQueryData(driverKeys.finance, {});
  await actions.end();
  // If the driver leaves the page at once, the home doesn't show the old direction and earnings.
  expect(await getStoredWorkZone()).toBeNull();
  expect(driverQueries.getQueryState(driverKeys.finance)?.isInvalidated).toBe(true);
  expect(see().message).toMatch(/^Jornada finalizada/);
});

test('an outdated refresh of a second page doesn’t take the workday from the first one', async () => {
  const first = await readyPage();
  const second = openPage();
  await second.until(() => second.see().operation);
  const { fetch } = globalThis;
  let deliver = () => {};
  const late = new Promise<void>((resolve) => (deliver = resolve));
  jest.spyOn(globalThis, 'fetch').mockImplementationOnce(async (...request) => {
    const answer = await fetch(...request);
    await late;
    return answer;
  });
  const look = second.actions.refresh();
  await first.actions.start();
  deliver();
  await look;
  await first.actions.refresh();
  expect(isOwned(first.see())).toBe(true);
});

test('after this browser has lost its data, the workday can be ended once the unit is silent', async () => {
  const { end } = await startDay();
  end();
  resetPhone();
  await signInDriver();
  const ride = askAt(service, 'pasajera', 12);
  await post(`${UNIT_PATH}/kelto-candidates/${ride.id}/accept`);
  const { see, until, actions } = openPage();
  await until(() => see().operation && stageOf(see()) === 'foreign');
  expect(isLeft(see())).toBe(false);
  await service.clock.advance(2 * 60_000);
  await actions.refresh();
  expect(isLeft(see())).toBe(false);
  cancelRide(service.world, ride, 'Ya no.');
  await actions.refresh();
  await until(() => isLeft(see()));
  driverQueries.setQueryData(driverKeys.finance, {});
  await actions.end();
  // If the driver leaves the page at once, the home doesn't show the old direction and earnings.
  expect(await getStoredWorkZone()).toBeNull();
  expect(driverQueries.getQueryState(driverKeys.finance)?.isInvalidated).toBe(true);
  expect(see().message).toMatch(/^Jornada finalizada/);
  await until(() => stageOf(see()) === 'setup');
});

test('a break works even if its answers are lost, and a missing journey can be started again', async () => {
  const { see, until, hearUntil, actions } = await startDay();
  // The action is sent again, and its answer is lost again. Then the unit's state shows that it was
  // done.
  service.faults.next(`${UNIT_PATH}/pause`, { lostAnswer: true });
  service.faults.next(`${UNIT_PATH}/pause`, { lostAnswer: true });
  await actions.pause();
  expect(see().message).toBe('Jornada pausada.');
  await until(() => stageOf(see()) === 'paused');
  expect(see().fix).toBeNull();
  await actions.resume();
  expect(see().message).toBe('Activa GPS preciso antes de reanudar.');
  locationControls.setPermission('blocked', 'denied');
  actions.askForPosition();
  await until(() => newsOf(see()) === 'Permite la ubicación en los ajustes del navegador.');
  locationControls.setPermission('granted', 'granted');
  actions.askForPosition();
  await until(() => see().fix);
  service.faults.next(`${UNIT_PATH}/resume`, { lostAnswer: true });
  await actions.resume();
  expect(see().message).toBe('');
  await until(() => stageOf(see()) === 'journey');

  await post(`${UNIT_PATH}/kelto-journey/stop`);
  await hearUntil(() => stageOf(see()) === 'missing');
  await actions.recoverJourney();
  expect(see().message).toBe('Recorrido recuperado.');
  await until(() => stageOf(see()) === 'journey');
});

test('a driver who confirms an action after going back to the home is told that it wasn’t done', async () => {
  const { actions, focus } = await startDay();
  const told: string[] = [];
  ends.push(
    takeDialogPresenter(({ title, actions: buttons, settle }) => {
      told.push(title);
      focus(false);
      settle(buttons.at(-1)?.id ?? null);
    }),
  );
  await actions.end();
  expect(told).toEqual(['Finalizar jornada', 'No pudimos confirmarlo']);
  expect(service.world.units.get(UNIT_ID)?.workday).not.toBeNull();
});

test('a refresh from before a break doesn’t undo it when its answer arrives afterwards', async () => {
  const { see, until, hear, actions } = await startDay();
  const path = `${UNIT_PATH}/operation`;
  const body = JSON.stringify({ ok: true, data: await api(path) });
  service.faults.next(path, { delayMs: 1500, body });
  const before = service.faults.calls(path);
  hear({ receivedAt: (heard += 1) });
  await until(() => service.faults.calls(path) > before);
  await actions.pause();
  await until(() => stageOf(see()) === 'paused');
  await pause(1600);
  expect(stageOf(see())).toBe('paused');
});
