import { Type } from '@sinclair/typebox';

import { SUPPORT_TOPICS } from '@/domain/messages';

import { refuseFlood } from '../floods';
import { Id, OneOf, Text } from '../http/schemas';
import type { Api } from '../http/server';
import type { World } from '../world';
import type { Ticket } from './ticket';
import { ticketRecord, wholeTicketRecord } from './ticketRecord';
import {
  conversation,
  openTicket,
  ownTicket,
  readTicket,
  ticketsOf,
  unreadCount,
  writeMessage,
} from './tickets';

const Key = Type.Optional(Type.String({ maxLength: 80 }));
const NewTicket = Type.Object({
  category: OneOf(...SUPPORT_TOPICS),
  subject: Text(4, 120, 'Escribe un asunto de 4 a 120 caracteres.'),
  message: Text(10, 2000, 'Cuéntanos lo que pasó en 10 a 2000 caracteres.'),
  key: Key,
  rideId: Type.Optional(Id),
});
const Message = Type.Object({ message: Text(1, 2000, 'Escribe un mensaje.'), key: Key });
const OneTicket = Type.Object({ id: Id });

/** More than anybody reads. Somebody who writes to support all day has thousands. */
const MOST_TICKETS = 200;

/** The support calls of one mode of the app. Each mode has its own tickets. */
export function supportCalls(api: Api, world: World, mode: Ticket['mode']): void {
  const path = `/${mode === 'DRIVER' ? 'driver' : 'client'}/support/tickets`;

  api.get(path, async ({ account }) => {
    const tickets = ticketsOf(world, { accountId: account.id, mode });
    const unread = tickets.reduce((sum, ticket) => sum + unreadCount(world, ticket), 0);
    const items = tickets.slice(0, MOST_TICKETS).map((ticket) => ticketRecord(world, ticket));
    return { items, summary: { unread } };
  });

  api.post(path, { schema: { body: NewTicket } }, async ({ account, body }) => {
    const { category, key } = body;
    const [subject, message] = [body.subject.trim(), body.message.trim()];
    refuseFlood(world, account.id, 'ticket');
    const ride = world.rides.get(body.rideId);
    const rideId = ride?.passengerId === account.id ? ride.id : null;
    const wanted = { accountId: account.id, mode, category, subject, message, rideId, key };
    return wholeTicketRecord(world, openTicket(world, wanted));
  });

  const one = { schema: { params: OneTicket } };
  api.get(`${path}/:id`, one, async ({ account, params }) => {
    const ticket = ownTicket(world, { accountId: account.id, mode }, params.id);
    readTicket(world, ticket);
    return wholeTicketRecord(world, ticket);
  });

  const write = { schema: { params: OneTicket, body: Message } };
  api.post(`${path}/:id/messages`, write, async ({ account, params, body }) => {
    const ticket = ownTicket(world, { accountId: account.id, mode }, params.id);
    const { key } = body;
    if (key && conversation(world, ticket).some((each) => each.key === key)) return {};
    refuseFlood(world, account.id, 'message');
    writeMessage(world, ticket, body.message.trim(), key);
    return {};
  });
}
