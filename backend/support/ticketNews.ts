import type { TicketEvent } from '../events';
import type { News } from '../push/news';

const TITLE = 'Soporte respondió';

export const ticketNews: News<TicketEvent> = {
  'ticket-answered': (messenger, { ticket, message }) => {
    const text = [...message.body].slice(0, 80).join('');
    if (ticket.mode === 'DRIVER') {
      messenger.tellDriver(ticket.accountId, TITLE, text, { type: 'SUPPORT_REPLY' });
      return;
    }
    messenger.tellPassenger(ticket.accountId, {
      type: 'SUPPORT_REPLY',
      category: 'SUPPORT',
      title: TITLE,
      message: text,
      actionPath: `/passenger/(tabs)/profile/support/${ticket.id}`,
    });
  },
};
