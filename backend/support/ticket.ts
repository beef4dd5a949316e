import type { SupportTicket } from '@/domain/messages';

/** A conversation with Kelto's staff. It belongs to the mode of the app that opened it. */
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
  /** Those that it was opened with; the later ones stand for themselves. */
  readonly messages: readonly TicketMessage[];
  /** When its owner last opened it. */
  readonly readAt: number;
  /** Chosen by the app when it was written: what comes again under it is the same case. */
  readonly key?: string;
  /** Staff answered while its owner seemed to look: they hear of it only if they didn't. */
  readonly isUntold?: boolean;
}

/** How every ticket begins. */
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
  /** As for a ticket. */
  readonly key?: string;
}

export interface LaterMessage extends TicketMessage {
  readonly ticketId: string;
}

export const NEW_MESSAGE: Omit<LaterMessage, 'id' | 'ticketId' | 'senderRole' | 'body' | 'at'> = {};
