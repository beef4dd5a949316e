import type { SupportTicket } from '@/domain/messages';

import { iso } from '../clock';
import type { World } from '../world';
import type { Ticket } from './ticket';
import { conversation, unreadCount } from './tickets';

/** As the passenger's app calls them when somebody opens a ticket. */
const CATEGORIES: Record<Ticket['category'], string> = {
  RECHARGES: 'Recargas',
  PAYMENTS: 'Pagos',
  ROUTES: 'Viajes',
  ACCOUNT: 'Cuenta',
  OTHER: 'Otro',
};
const STATUSES: Record<Ticket['status'], string> = {
  OPEN: 'Abierto',
  IN_PROGRESS: 'En atención',
  WAITING_CLIENT: 'Esperando tu respuesta',
  RESOLVED: 'Resuelto',
  CLOSED: 'Cerrado',
};

export function ticketRecord(world: World, ticket: Ticket): SupportTicket {
  const { id, code, subject, category, status, createdAt } = ticket;
  const last = conversation(world, ticket).at(-1);
  return {
    id,
    code,
    subject,
    category,
    categoryLabel: CATEGORIES[category],
    status,
    statusLabel: STATUSES[status],
    unreadCount: unreadCount(world, ticket),
    createdAt: iso(createdAt),
    lastMessageAt: iso(last?.at ?? createdAt),
    lastMessage: { body: last?.body ?? '' },
  };
}

/** More than anybody reads. A conversation can have thousands, since everybody may write all day. */
const MOST_MESSAGES = 500;

/** One ticket with its conversation. */
export const wholeTicketRecord = (world: World, ticket: Ticket): SupportTicket => ({
  ...ticketRecord(world, ticket),
  messages: conversation(world, ticket)
    .slice(-MOST_MESSAGES)
    .map(({ id, senderRole, body, at }) => ({ id, senderRole, body, createdAt: iso(at) })),
});
