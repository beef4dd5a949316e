import { useEffect, useState } from 'react';

import { insist } from '@/core/api/insist';
import { read } from '@/core/api/read';
import { driverKeys } from '@/core/data/keys';
import { driverQueries } from '@/core/data/queryClient';
import { untilKnown } from '@/core/data/untilKnown';
import { useFailure } from '@/core/data/useFailure';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { identifiedRows } from '@/core/tools/rows';
import { messageOf, useAction } from '@/core/tools/useAction';
import { useWrittenKey } from '@/core/tools/useWrittenKey';
import { within } from '@/core/tools/within';
import type { SupportTicket } from '@/domain/messages';

import { canOpen, firstTicket, subjectOf, type SupportTopic, TOPICS } from './supportTexts';

const PATH = '/driver/support/tickets';
const pathOf = (id: string) => `${PATH}/${encodeURIComponent(id)}`;
const ticketKey = (id: string) => ['support-ticket', id];

const POLL_MS = 2500;
/** How long the button waits for the sent message to appear. */
const LOOK_MS = 4000;

const readAgain = (queryKey: readonly unknown[]) => driverQueries.invalidateQueries({ queryKey });

/** The driver's support cases, and the conversation of the selected one. */
export function useDriverSupport() {
  const list = useScreenQuery(
    {
      queryKey: driverKeys.supportTickets,
      queryFn: () => read<{ items?: unknown } | null>(PATH),
      select: (answer) => identifiedRows<SupportTicket>(answer?.items),
      networkMode: 'always',
      refetchOnMount: 'always',
      // Report the first failure at once.
      retry: false,
      refetchInterval: ({ state }) => untilKnown(state),
    },
    driverQueries,
  );
  const tickets = list.data ?? [];

  // Keep the selected case open, although every new message moves its case to the top of the list.
  const [selected, select] = useState('');
  const first = firstTicket(tickets)?.id;
  if (!selected && first) select(first);

  const conversation = useScreenQuery(
    {
      queryKey: ticketKey(selected),
      queryFn: () => read<SupportTicket | null>(pathOf(selected)),
      enabled: selected !== '',
      networkMode: 'always',
      staleTime: 0,
      retry: false,
      refetchInterval: POLL_MS,
    },
    driverQueries,
  );

  // Reading a conversation marks its messages as read. Read the list again, so that it doesn't show
  // them as new.
  const count = conversation.data?.messages?.length;
  useEffect(() => {
    if (count) void readAgain(driverKeys.supportTickets);
  }, [count]);

  const message = useMessage(selected);
  const newTicket = useNewTicket(select);

  // Show the errors of these two queries only while there is nothing else to show.
  const listFailure = useFailure(list);
  const failure = useFailure(conversation);
  let unread = '';
  if (!list.data && listFailure) unread = messageOf(listFailure, 'No pudimos abrir soporte.');
  else if (!conversation.data && failure) {
    unread = messageOf(failure, 'No pudimos actualizar la conversación.');
  }
  const [dismissed, dismiss] = useState('');
  if (!unread && dismissed) dismiss('');

  return {
    isLoading: !list.data && list.errorUpdateCount === 0,
    tickets,
    selected,
    select,
    ticket: conversation.data,
    hasFailed: failure !== null,
    message,
    newTicket,
    busy: message.busy || newTicket.busy,
    error: message.error || newTicket.error || (unread === dismissed ? '' : unread),
    clearError() {
      message.clearError();
      newTicket.clearError();
      dismiss(unread);
    },
    /**
     * Opens the case of a trip that the driver has just reported. It may not be in the list yet.
     */
    showReported(id: string) {
      select(id);
      void readAgain(driverKeys.supportTickets);
    },
  };
}

/** The message that the driver writes in the open conversation. Each case keeps its own text. */
function useMessage(ticketId: string) {
  const [texts, setTexts] = useState<Record<string, string>>({});
  const text = texts[ticketId] ?? '';
  const change = (edit: (now: string) => string) =>
    setTexts((all) => ({ ...all, [ticketId]: edit(all[ticketId] ?? '') }));
  // Opening another case doesn't change the key, so a message whose answer was lost still arrives
  // only once.
  const key = useWrittenKey(texts);
  const { busy, error, setError, run } = useAction();
  return {
    text,
    setText: (next: string) => change(() => next),
    busy,
    error,
    clearError: () => setError(''),
    send: () =>
      run(async () => {
        await insist(`${pathOf(ticketId)}/messages`, { message: text.trim(), key });
        // Keep what was typed after the sent text: it's the next message.
        change((now) => (now.startsWith(text) ? now.slice(text.length).trimStart() : now));
        const refreshed = [readAgain(ticketKey(ticketId)), readAgain(driverKeys.supportTickets)];
        await within(LOOK_MS, Promise.all(refreshed)).catch(() => undefined);
      }, 'No pudimos enviar el mensaje.'),
  };
}

/**
 * The form for a new case. Its text is kept until it's sent, even if the sheet is closed in the
 * meantime.
 */
function useNewTicket(show: (id: string) => void) {
  const [isOpen, setIsOpen] = useState(false);
  const [text, setText] = useState('');
  const [topic, setTopic] = useState<SupportTopic>(TOPICS[0]!);
  const key = useWrittenKey(text);
  const { busy, error, setError, run } = useAction();
  return {
    isOpen,
    open: () => setIsOpen(true),
    close: () => setIsOpen(false),
    text,
    setText,
    topic,
    setTopic,
    busy,
    error,
    clearError: () => setError(''),
    create: () =>
      run(async () => {
        if (!canOpen(text)) return;
        const { category } = topic;
        const body = { category, subject: subjectOf(topic), message: text.trim(), key };
        const ticket = await insist<SupportTicket>(PATH, body);
        driverQueries.setQueryData(ticketKey(ticket.id), ticket);
        show(ticket.id);
        setIsOpen(false);
        setText((now) => (now === text ? '' : now));
        void readAgain(driverKeys.supportTickets);
      }, 'No pudimos iniciar la conversación.'),
  };
}

export type NewDriverTicket = ReturnType<typeof useNewTicket>;
