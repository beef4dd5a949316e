import { serviceInTests } from '@/testing/serviceInTests';
import { signInAs } from '@/testing/signInAs';

import { insist } from './insist';
import { read } from './read';
import { settled } from './settled';
import { tell } from './tell';

/** Two people after each other on one phone, while a deed of the first one still hangs. */

const service = serviceInTests();
const TICKETS = '/client/support/tickets';
const COMPLAINT = {
  category: 'OTHER',
  subject: 'Me dejaron lejos',
  message: 'Vivo en la calle 5, casa 12.',
};
const LEFT = { name: 'ApiError', status: 421 };

beforeEach(() => signInAs('pasajera@example.com'));

async function withNextAccount(deed: Promise<unknown>) {
  const outcome = expect(deed).rejects.toMatchObject(LEFT);
  await signInAs('mixta@example.com');
  await outcome;
}
const delayMs = 400;

test.each([
  ['its answer is lost', { delayMs, lostAnswer: true }],
  ['its token is refused', { delayMs, status: 401 }],
  ['it was taken', { delayMs }],
])('a complaint is nothing to the next account when %s', async (_name, fault) => {
  service.faults.next(TICKETS, fault);
  await withNextAccount(insist(TICKETS, COMPLAINT));
  expect(await read(TICKETS)).toMatchObject({ items: [] });
});

test('nobody reads for the next account what became of a deed', async () => {
  const found = jest.fn();
  service.faults.next(TICKETS, { delayMs, lostAnswer: true });
  await withNextAccount(settled(tell(TICKETS, COMPLAINT), found));
  expect(found).not.toHaveBeenCalled();
});

test('a deed goes on when its own account comes back', async () => {
  service.faults.next(TICKETS, { delayMs, lostAnswer: true });
  const deed = insist(TICKETS, COMPLAINT);
  await signInAs('pasajera@example.com');
  expect(await deed).toMatchObject({ subject: COMPLAINT.subject });
});

test('a deed outlasts the moment in which the phone has no network', async () => {
  service.faults.always(TICKETS, { lostAnswer: true });
  const deed = insist(TICKETS, COMPLAINT);
  setTimeout(() => service.faults.clear(), 1000);
  expect(await deed).toMatchObject({ subject: COMPLAINT.subject });
});
