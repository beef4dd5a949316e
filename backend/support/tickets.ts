import { newId } from '../ids';
import { notFound } from '../refusal';
import { waitMs } from '../town/townLife';
import type { World } from '../world';
import type { Ticket, TicketMessage } from './ticket';

const REPEAT_MS = 60_000;
const THANKS = 'Gracias por escribirnos. Ya estamos revisando tu caso y te avisaremos por aquí.';

type Wanted = Pick<Ticket, 'accountId' | 'mode' | 'category' | 'subject'> & {
  message: string;
  rideId?: string | null;
};

/** A ticket whose answer was lost comes again: the same words within a minute are the same ticket. */
export function openTicket(world: World, { message, rideId = null, ...wanted }: Wanted): Ticket {
  const now = world.clock.now();
  const same = ticketsOf(world, wanted).find(
    ({ subject, messages, createdAt }) =>
      subject === wanted.subject && messages[0]?.body === message && now - createdAt < REPEAT_MS,
  );
  if (same) return same;
  const id = newId('caso');
  const ticket: Ticket = {
    ...wanted,
    rideId,
    id,
    code: `S-${id.slice(-6).toUpperCase()}`,
    status: 'OPEN',
    createdAt: now,
    messages: [newMessage(world, wanted.mode, message)],
    readAt: now,
  };
  world.tickets.add(ticket);
  awaitStaff(world, ticket);
  return ticket;
}

/** A resolved or closed case opens again. */
export function writeMessage(world: World, ticket: Ticket, body: string): void {
  const last = ticket.messages.at(-1);
  const isRepeated =
    last?.senderRole !== 'ADMIN' && last?.body === body && world.clock.now() - last.at < REPEAT_MS;
  if (isRepeated) return;
  const isOver = ticket.status === 'RESOLVED' || ticket.status === 'CLOSED';
  world.tickets.update(ticket, {
    status: isOver ? 'OPEN' : 'IN_PROGRESS',
    messages: [...ticket.messages, newMessage(world, ticket.mode, body)],
  });
  awaitStaff(world, ticket);
}

export function answerTicket(
  world: World,
  ticket: Ticket,
  body: string,
  status: Ticket['status'] = 'WAITING_CLIENT',
): void {
  const message = newMessage(world, 'STAFF', body);
  world.tickets.update(ticket, { status, messages: [...ticket.messages, message] });
  world.raise({ type: 'ticket-answered', ticket, message });
}

export function readTicket(world: World, ticket: Ticket): void {
  if (unreadCount(ticket) > 0) world.tickets.update(ticket, { readAt: world.clock.now() });
}

export const unreadCount = ({ messages, readAt }: Ticket): number =>
  messages.filter(({ senderRole, at }) => senderRole === 'ADMIN' && at > readAt).length;

/** Newest activity first. */
export const ticketsOf = (
  world: World,
  { accountId, mode }: Pick<Ticket, 'accountId' | 'mode'>,
): Ticket[] =>
  world
    .ticketsOfAccount(accountId)
    .filter((ticket) => ticket.mode === mode)
    .sort((a, b) => (b.messages.at(-1)?.at ?? 0) - (a.messages.at(-1)?.at ?? 0));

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

/** In a town that acts by itself somebody answers soon. */
function awaitStaff(world: World, ticket: Ticket): void {
  const asked = ticket.messages.length;
  world.clock.after(waitMs(world.life, 6), () => {
    const isWaiting = world.tickets.get(ticket.id) === ticket && ticket.messages.length === asked;
    if (world.life.isOn && isWaiting) answerTicket(world, ticket, THANKS);
  });
}

export function resumeTickets(world: World): void {
  for (const ticket of world.tickets.all()) {
    if (ticket.status === 'OPEN' || ticket.status === 'IN_PROGRESS') awaitStaff(world, ticket);
  }
}
