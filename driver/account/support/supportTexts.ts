import type { IconName } from '@/core/ui/Icon';
import { isFinished, type SupportTicket } from '@/domain/messages';

/** What a new conversation can be about. */
export const TOPICS: readonly SupportTopic[] = [
  { key: 'OPERATION', label: 'Operación', icon: 'navigate-outline', category: 'OTHER' },
  {
    key: 'PAYMENTS',
    label: 'Ganancias y liquidaciones',
    icon: 'wallet-outline',
    category: 'PAYMENTS',
  },
  { key: 'ACCOUNT', label: 'Mi cuenta', icon: 'person-circle-outline', category: 'ACCOUNT' },
  { key: 'OTHER', label: 'Otro', icon: 'chatbubble-ellipses-outline', category: 'OTHER' },
];

export interface SupportTopic {
  /** Used on the screen only: the service gets the category. */
  key: string;
  label: string;
  icon: IconName;
  category: SupportTicket['category'];
}

export const subjectOf = ({ label }: SupportTopic) => `${label} · Conductor Kelto`;

/** Shorter ones say too little to help. */
const SHORTEST = 10;
export const canOpen = (message: string) => message.trim().length >= SHORTEST;

export const isActive = (ticket: Partial<SupportTicket>) => !isFinished(ticket);

/** The case that opens first: the first active one, or else the first in the list. */
export const firstTicket = <Ticket extends Partial<SupportTicket>>(tickets: readonly Ticket[]) =>
  tickets.find(isActive) ?? tickets[0];

export function activeText(tickets: readonly Partial<SupportTicket>[]): string {
  const count = tickets.filter(isActive).length;
  if (count === 0) return 'Estamos para ayudarte';
  return count === 1 ? '1 conversación activa' : `${count} conversaciónes activas`;
}
