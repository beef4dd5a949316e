import type { SupportTicket } from '@/domain/messages';

import { iso } from '../clock';
import type { Ticket } from './ticket';
import { unreadCount } from './tickets';

const CATEGORIES: Record<Ticket['category'], string> = {
  RECHARGES: 'Recargas',
  PAYMENTS: 'Pagos',
  ROUTES: 'Rutas y viajes',
  ACCOUNT: 'Mi cuenta',
  OTHER: 'Otro tema',
};
const STATUSES: Record<Ticket['status'], string> = {
  OPEN: 'Abierto',
  IN_PROGRESS: 'En atención',
  WAITING_CLIENT: 'Esperando tu respuesta',
  RESOLVED: 'Resuelto',
  CLOSED: 'Cerrado',
};

export function ticketRecord(ticket: Ticket): SupportTicket {
  const { id, code, subject, category, status, createdAt, messages } = ticket;
  const last = messages.at(-1);
  return {
    id,
    code,
    subject,
    category,
    categoryLabel: CATEGORIES[category],
    status,
    statusLabel: STATUSES[status],
    unreadCount: unreadCount(ticket),
    createdAt: iso(createdAt),
    lastMessageAt: iso(last?.at ?? createdAt),
    lastMessage: { body: last?.body ?? '' },
  };
}

/** One ticket with its whole conversation. */
export const wholeTicketRecord = (ticket: Ticket): SupportTicket => ({
  ...ticketRecord(ticket),
  messages: ticket.messages.map(({ id, senderRole, body, at }) => ({
    id,
    senderRole,
    body,
    createdAt: iso(at),
  })),
});
