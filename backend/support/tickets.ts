import { isFinished } from '@/domain/messages';

import { newId } from '../ids';
import { notFound } from '../refusal';
import { isUnpaidTrip } from '../rides/ride';
import { waitMs } from '../town/townLife';
import type { World } from '../world';
import { NEW_TICKET } from './ticket';
import type { Ticket, TicketMessage } from './ticket';

/**
 * A conversation that was loaded within this time counts as open. The passenger's app loads it
 * every 5 seconds, the driver's every 2.5 seconds.
 */
const LOOK_MS = 7000;
const looks = new WeakMap<Ticket, number>();
const ANSWER_SECONDS = 6;
const RESOLVE_SECONDS = 60;
const THANKS = 'Gracias por escribirnos. Ya estamos revisando tu caso y te avisaremos por aquí.';
const NOTED = 'Gracias, lo sumamos a tu caso.';
const DONE = 'Revisamos tu caso y quedó resuelto. Si necesitas algo más, escríbenos por aquí.';

type Wanted = Pick<Ticket, 'accountId' | 'mode' | 'category' | 'subject'> & {
  message: string;
  rideId?: string | null;
  key?: string;
};

/**
 * Opens a ticket. If the answer was lost, the app sends it again with the same key, and gets the
 * first one.
 */
export function openTicket(world: World, { message, rideId = null, ...wanted }: Wanted): Ticket {
  const now = world.clock.now();
  const { accountId, key } = wanted;
  const same = key && world.ticketsOfAccount(accountId).find((ticket) => ticket.key === key);
  if (same) return same;
  const id = newId('caso');
  const ticket: Ticket = {
    ...NEW_TICKET,
    ...wanted,
    rideId,
    id,
    code: `S-${id.slice(-6).toUpperCase()}`,
    createdAt: now,
    messages: [newMessage(world, wanted.mode, message)],
    readAt: now,
  };
  world.tickets.add(ticket);
  awaitStaff(world, ticket);
  return ticket;
}

/** Adds a message from the ticket's owner. A resolved or closed ticket opens again. */
export function writeMessage(world: World, ticket: Ticket, body: string, key?: string): void {
  const isOver = isFinished(ticket);
  add(world, ticket, { ...newMessage(world, ticket.mode, body), key });
  world.tickets.update(ticket, { status: isOver ? 'OPEN' : 'IN_PROGRESS' });
  awaitStaff(world, ticket);
}

export function answerTicket(
  world: World,
  ticket: Ticket,
  body: string,
  status: Ticket['status'] = 'WAITING_CLIENT',
): void {
  const { clock } = world;
  const message = newMessage(world, 'STAFF', body);
  // Somebody who has the conversation open reads the answer there, and needs no notification.
  const isUntold = clock.now() - (looks.get(ticket) ?? -Infinity) <= LOOK_MS;
  add(world, ticket, message);
  world.tickets.update(ticket, { status, isUntold });
  if (isUntold) tellUnlessRead(world, ticket, message);
  else world.raise({ type: 'ticket-answered', ticket, message });
}

function tellUnlessRead(world: World, ticket: Ticket, message: TicketMessage): void {
  world.clock.after(LOOK_MS, () => {
    if (world.tickets.get(ticket.id) !== ticket) return;
    world.tickets.update(ticket, { isUntold: false });
    if (message.at > ticket.readAt) world.raise({ type: 'ticket-answered', ticket, message });
  });
}

export function readTicket(world: World, ticket: Ticket): void {
  looks.set(ticket, world.clock.now());
  if (unreadCount(world, ticket) > 0) world.tickets.update(ticket, { readAt: world.clock.now() });
}

export const unreadCount = (world: World, ticket: Ticket): number =>
  conversation(world, ticket).filter(
    ({ senderRole, at }) => senderRole === 'ADMIN' && at > ticket.readAt,
  ).length;

/** All messages, oldest first. There is always at least one. */
export const conversation = (world: World, { id, messages }: Ticket): TicketMessage[] => [
  ...messages,
  ...[...world.messagesOfTicket(id)].sort((a, b) => a.at - b.at),
];

function add(world: World, { id }: Ticket, message: TicketMessage): void {
  world.messages.add({ ...message, ticketId: id });
}

/** Newest activity first. */
export const ticketsOf = (
  world: World,
  { accountId, mode }: Pick<Ticket, 'accountId' | 'mode'>,
): Ticket[] =>
  world
    .ticketsOfAccount(accountId)
    .filter((ticket) => ticket.mode === mode)
    .map((ticket) => ({ ticket, at: conversation(world, ticket).at(-1)?.at ?? 0 }))
    .sort((a, b) => b.at - a.at)
    .map(({ ticket }) => ticket);

export function ownTicket(
  world: World,
  { accountId, mode }: Pick<Ticket, 'accountId' | 'mode'>,
  id: string,
): Ticket {
  const ticket = world.tickets.get(id);
  if (ticket?.accountId === accountId && ticket.mode === mode) return ticket;
  throw notFound('No encontramos ese caso.');
}

const ROLES = { PASSENGER: 'CLIENT', DRIVER: 'DRIVER', STAFF: 'ADMIN' } as const;

const newMessage = (world: World, by: keyof typeof ROLES, body: string): TicketMessage => ({
  id: newId('mensaje'),
  senderRole: ROLES[by],
  body,
  at: world.clock.now(),
});

/** In a simulated town, the staff answer a ticket soon, and solve it a little later. */
function awaitStaff(world: World, ticket: Ticket): void {
  const { clock, life, tickets } = world;
  const written = conversation(world, ticket);
  const { length } = written;
  const isKnown = written.some(({ senderRole }) => senderRole === 'ADMIN');
  const last = written.at(-1);
  const isTaken = last?.senderRole === 'ADMIN';
  const dueAt = (last?.at ?? 0) + waitMs(life, isTaken ? RESOLVE_SECONDS : ANSWER_SECONDS);
  const attend = () => {
    const isSame =
      tickets.get(ticket.id) === ticket && conversation(world, ticket).length === length;
    if (!isSame || !life.isOn) return;
    if (isTaken) {
      // A ride that isn't over or paid yet still needs somebody's help. Look again later.
      const ride = world.rides.get(ticket.rideId);
      if (ride && (ride.endedAt === null || isUnpaidTrip(ride))) {
        clock.after(waitMs(life, RESOLVE_SECONDS), attend);
      } else answerTicket(world, ticket, DONE, 'RESOLVED');
      return;
    }
    answerTicket(world, ticket, isKnown ? NOTED : THANKS, 'IN_PROGRESS');
    awaitStaff(world, ticket);
  };
  clock.after(Math.max(0, dueAt - clock.now()), attend);
}

export function resumeTickets(world: World): void {
  for (const ticket of world.tickets.all()) {
    if (ticket.status === 'OPEN' || ticket.status === 'IN_PROGRESS') awaitStaff(world, ticket);
    const answer = conversation(world, ticket).findLast(({ senderRole }) => senderRole === 'ADMIN');
    if (ticket.isUntold && answer) tellUnlessRead(world, ticket, answer);
  }
}
