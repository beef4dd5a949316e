import { appStateControls } from '@/device/app-state/index.simulated';
import { reachabilityControls } from '@/device/reachability/index.simulated';
import { serviceInTests } from '@/testing/serviceInTests';
import { signInAs } from '@/testing/signInAs';

import { insist } from './insist';
import { read } from './read';
import { settled } from './settled';
import { tell } from './tell';

/** Two people share a phone: one signs in while an action of the other is still running. */

const service = serviceInTests();
const TICKETS = '/client/support/tickets';
const COMPLAINT = {
  category: 'OTHER',
  subject: 'Me dejaron lejos',
  message: 'Vivo en la calle 5, casa 12.',
};
const LEFT = { name: 'ApiError', status: 421 };

beforeEach(() => signInAs('pasajera@example.com'));

async function withNextAccount(action: Promise<unknown>) {
  const outcome = expect(action).rejects.toMatchObject(LEFT);
  await signInAs('mixta@example.com');
  await outcome;
}
const delayMs = 400;

test.each([
  ['its answer is lost', { delayMs, lostAnswer: true }],
  ['its token is refused', { delayMs, status: 401 }],
  ['it has succeeded', { delayMs }],
])("a complaint doesn't end up in the next account when %s", async (_name, fault) => {
  service.faults.next(TICKETS, fault);
  await withNextAccount(insist(TICKETS, COMPLAINT));
  expect(await read(TICKETS)).toMatchObject({ items: [] });
});

test('once another account has signed in, the outcome of an action is not looked up', async () => {
  const found = jest.fn();
  service.faults.next(TICKETS, { delayMs, lostAnswer: true });
  await withNextAccount(settled(tell(TICKETS, COMPLAINT), found));
  expect(found).not.toHaveBeenCalled();
});

test('an action goes on when its own account signs in again', async () => {
  service.faults.next(TICKETS, { delayMs, lostAnswer: true });
  const action = insist(TICKETS, COMPLAINT);
  await signInAs('pasajera@example.com');
  expect(await action).toMatchObject({ subject: COMPLAINT.subject });
});

test('an action survives a moment without a network', async () => {
  service.faults.always(TICKETS, { lostAnswer: true });
  const action = insist(TICKETS, COMPLAINT);
  setTimeout(() => service.faults.clear(), 1000);
  expect(await action).toMatchObject({ subject: COMPLAINT.subject });
});

test('in a pocketed phone, an action whose answer was lost is sent again at once', async () => {
  service.faults.next(TICKETS, { delayMs, lostAnswer: true });
  const start = performance.now();
  const action = insist(TICKETS, COMPLAINT);
  appStateControls.set('background');
  expect(await action).toMatchObject({ subject: COMPLAINT.subject });
  expect(performance.now() - start).toBeLessThan(1500);
});

test('in a pocketed phone, an action goes on as soon as the network is back', async () => {
  reachabilityControls.set(false);
  appStateControls.set('background');
  const start = performance.now();
  const action = insist(TICKETS, COMPLAINT);
  setTimeout(() => reachabilityControls.set(true), 300);
  expect(await action).toMatchObject({ subject: COMPLAINT.subject });
  expect(performance.now() - start).toBeLessThan(1500);
});
