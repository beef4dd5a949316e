import type { SupportTicket } from '@/domain/messages';

/** A conversation with Kelto's staff. It belongs to the mode of the app in which it was opened. */
export interface Ticket {
  readonly id: string;
  readonly code: string;
  readonly accountId: string;
  readonly mode: 'PASSENGER' | 'DRIVER';
  readonly category: SupportTicket['category'];
  readonly subject: string;
  readonly status: SupportTicket['status'];
  /** The ride that it is about. */
  readonly rideId: string | null;
  readonly createdAt: number;
  /** The messages that it was opened with. Later ones are records of their own. */
  readonly messages: readonly TicketMessage[];
  /** When its owner last read new answers or, before that, created the ticket. */
  readonly readAt: number;
  /**
   * Chosen by the app when the user writes the text. A ticket that is sent again with the same key
   * counts only once.
   */
  readonly key?: string;
  /**
   * Whether the staff answered while the owner seemed to have the ticket open. A notification
   * follows only if they don't read the answer.
   */
  readonly isUntold?: boolean;
}

export const NEW_TICKET: Omit<
  Ticket,
  | 'id'
  | 'code'
  | 'accountId'
  | 'mode'
  | 'category'
  | 'subject'
  | 'createdAt'
  | 'messages'
  | 'readAt'
> = { status: 'OPEN', rideId: null };

export interface TicketMessage {
  readonly id: string;
  readonly senderRole: 'ADMIN' | 'CLIENT' | 'DRIVER';
  readonly body: string;
  readonly at: number;
  /** See `Ticket.key`. */
  readonly key?: string;
}

export interface LaterMessage extends TicketMessage {
  readonly ticketId: string;
}

export const NEW_MESSAGE: Omit<LaterMessage, 'id' | 'ticketId' | 'senderRole' | 'body' | 'at'> = {};
