import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useState } from 'react';

import { insist } from '@/core/api/insist';
import { read } from '@/core/api/read';
import { passengerKeys } from '@/core/data/keys';
import { loadAgain } from '@/core/data/loadAgain';
import { useFailure } from '@/core/data/useFailure';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { useAction } from '@/core/tools/useAction';
import { useWrittenKey } from '@/core/tools/useWrittenKey';
import type { SupportTicket } from '@/domain/messages';

export function useConversation(id: string) {
  const path = `/client/support/tickets/${encodeURIComponent(id)}`;
  const cache = useQueryClient();
  const [text, setText] = useState('');
  const key = useWrittenKey(text);
  const { busy, error, run } = useAction();
  const query = useScreenQuery({
    queryKey: [...passengerKeys.supportTicket, id],
    queryFn: () => read<SupportTicket | null>(path),
    refetchInterval: 5000,
    // Load the conversation again as soon as the passenger comes back, to show new answers.
    staleTime: 0,
  });

  // The service now counts the messages as read. Load the list of cases again, which still shows
  // them as new.
  const count = query.data?.messages?.length;
  useEffect(() => {
    if (count) void cache.invalidateQueries({ queryKey: passengerKeys.supportTickets });
  }, [cache, count]);

  const send = () =>
    run(async () => {
      await insist(`${path}/messages`, { message: text.trim(), key });
      // Text that was added meanwhile belongs to the next message.
      setText((now) => (now.startsWith(text) ? now.slice(text.length).trimStart() : now));
      const { supportTicket, supportTickets, notifications } = passengerKeys;
      await loadAgain(cache, [...supportTicket, id], supportTickets, notifications);
    });

  return { query, failure: useFailure(query), text, setText, busy, error, send };
}
