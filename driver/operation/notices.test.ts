import { boardPassenger } from '@/backend/rides/rides';
import { takeConsentQuestions } from '@/core/session/terms';
import { hapticsControls } from '@/device/haptics/index.simulated';
import { UNIT_PATH } from '@/testing/driverAtWork';
import { dayWithPassenger, standAt } from '@/testing/driverDay';
import { serviceInTests } from '@/testing/serviceInTests';

import { alertToRead } from './notices';
import { newsOf, noticeOutsideBar } from './view/newsOf';

const service = serviceInTests();

test('the driver feels a request to get off at once, and it opens when the unit stands still', async () => {
  const { ride, hand, actions } = await dayWithPassenger(service);
  const { see, until } = hand;
  boardPassenger(service.world, ride);
  await standAt(13, 9);
  await until(() => see().fix?.speed === 9);
  const notice = { id: 'aviso', status: 'REQUESTED', mode: 'NEXT', requestedAt: 1 } as const;
  service.world.rides.update(ride, { stopRequest: notice });
  hapticsControls.felt();
  await actions.refresh();
  await actions.refresh();
  expect(hapticsControls.felt()).toEqual(['warning']);
  expect(see().selectedPassengerId).toBeNull();

  await standAt(14);
  await until(() => see().selectedPassengerId === ride.id);
  actions.driveOn();
  await actions.refresh();
  expect(see().selectedPassengerId).toBeNull();
  // It opens again after the payment, since the driver still has to say whether they got off.
  for (const end of [actions.confirmCashLater, actions.confirmBoardedPayment]) {
    actions.confirmCashOf(ride.id);
    await end();
    expect(see().selectedPassengerId).toBe(ride.id);
    actions.driveOn();
  }
  // The driver is asked again while they look at the request.
  actions.selectPassenger(ride.id);
  service.world.rides.update(ride, { stopRequest: { ...notice, id: 'aviso-2' } });
  await actions.refresh();
  actions.closePassenger();
  await actions.refresh();
  expect(see().selectedPassengerId).toBeNull();

  // The request stays for the whole ride, so the failure of an action takes precedence over it.
  expect(newsOf(see())).toBe('notice');
  service.faults.next(`${UNIT_PATH}/incidents`, { status: 409, message: 'Ahora no.' });
  await actions.reportIncident();
  expect([see().toast?.text, newsOf(see())]).toEqual(['Ahora no.', 'toast']);
  expect(noticeOutsideBar(see())?.requestId).toBe(ride.id);
});

test('a received payment is announced once, and waits while something covers the screen', async () => {
  const { ride, hand, actions } = await dayWithPassenger(service, { paymentMethod: 'PAGO_MOVIL' });
  const { see, until } = hand;
  boardPassenger(service.world, ride);
  await actions.refresh();
  expect(see().paymentAlerts).toEqual([]);

  service.world.rides.update(ride, { paymentStatus: 'PAID' });
  await actions.refresh();
  await actions.refresh();
  expect(see().paymentAlerts).toMatchObject([{ id: ride.id, method: 'Pago móvil' }]);
  await until(() => alertToRead(see()));
  actions.open('tools');
  expect(alertToRead(see())).toBeNull();
  actions.closeSheet();
  actions.dismissPaymentAlert();
  expect(see().paymentAlerts).toEqual([]);
});

test('an event refreshes the screen at once, and resuming work asks for new terms if needed', async () => {
  const { hand, actions, hear } = await dayWithPassenger(service);
  const looks = () => service.faults.calls(`${UNIT_PATH}/operation`);
  const channel = { connected: false, event: null, connectionEpoch: 0, resync: () => {} };
  hear(channel);
  const before = looks();
  hear({ ...channel, event: { receivedAt: 1 } });
  hear({ ...channel, event: { receivedAt: 1 } });
  await hand.until(() => looks() > before);
  expect(looks()).toBe(before + 1);

  // With a slow connection, events arrive faster than answers. The running refresh finishes, and
  // only one more follows.
  await actions.refresh();
  service.faults.next(`${UNIT_PATH}/operation`, { delayMs: 300 });
  const early = looks();
  for (let receivedAt = 2; receivedAt < 6; receivedAt += 1) {
    hear({ ...channel, event: { receivedAt } });
  }
  await hand.until(() => looks() > early + 1);
  expect(looks()).toBe(early + 2);

  await actions.pauseOrResume();
  const leave = takeConsentQuestions(async () => true);
  service.faults.next(`${UNIT_PATH}/resume`, {
    status: 428,
    message: 'Lee los términos.',
  });
  await actions.pauseOrResume();
  leave();
  expect(hand.see()).toMatchObject({ toast: null, operation: { unit: { status: 'ACTIVE' } } });
});
