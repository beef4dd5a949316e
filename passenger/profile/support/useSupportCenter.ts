import { useQueryClient } from '@tanstack/react-query';
import { useLocalSearchParams, useNavigation, useRouter } from 'expo-router';
import { useMemo, useState } from 'react';

import { insist } from '@/core/api/insist';
import { read } from '@/core/api/read';
import { passengerKeys } from '@/core/data/keys';
import { useFailure } from '@/core/data/useFailure';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { identifiedRows } from '@/core/tools/rows';
import { useAction } from '@/core/tools/useAction';
import { useWrittenKey } from '@/core/tools/useWrittenKey';
import { isFinished, type SupportTicket } from '@/domain/messages';
import { textParam } from '@/passenger/kit/routeParams';

import { type Draft, EMPTY_DRAFT, missingCashDraft } from './supportRules';

const PATH = '/client/support/tickets';

interface Answer {
  items?: SupportTicket[];
  summary?: { unread?: number };
}

export function useSupportCenter() {
  const router = useRouter();
  const query = useScreenQuery({
    queryKey: passengerKeys.supportTickets,
    queryFn: () => read<Answer>(PATH),
    refetchInterval: 12_000,
  });
  const tickets = identifiedRows<SupportTicket>(query.data?.items);

  const open = (id: string) =>
    router.push({ pathname: '/passenger/(tabs)/profile/support/[id]', params: { id } });

  return {
    query,
    failure: useFailure(query),
    open,
    unread: query.data?.summary?.unread ?? 0,
    current: tickets.filter((ticket) => !isFinished(ticket)),
    finished: tickets.filter(isFinished),
    newTicket: useNewTicket(open),
  };
}

export type NewTicket = ReturnType<typeof useNewTicket>;

/**
 * The form for a new case. Its text is kept until it has been sent, even if the sheet is closed
 * meanwhile. Each ride has a text of its own, since this screen may still be open from another one.
 */
function useNewTicket(open: (id: string) => void) {
  const cache = useQueryClient();
  const navigation = useNavigation();
  const [isShown, setIsShown] = useState(false);
  const rideId = textParam(useLocalSearchParams<{ rideId?: string }>().rideId);
  const start = useMemo(() => (rideId ? missingCashDraft(rideId) : EMPTY_DRAFT), [rideId]);
  const [drafts, setDrafts] = useState<Record<string, Draft>>({});
  const draft = drafts[rideId] ?? start;
  const setDraft = (change: (draft: Draft) => Draft) =>
    setDrafts((now) => ({ ...now, [rideId]: change(now[rideId] ?? start) }));
  const key = useWrittenKey(draft);
  const { busy, error, run } = useAction();

  const send = () =>
    run(async () => {
      const ticket = await insist<SupportTicket>(PATH, { ...draft, key });
      setIsShown(false);
      setDraft((now) => (now === draft ? EMPTY_DRAFT : now));
      void cache.invalidateQueries({ queryKey: passengerKeys.supportTickets });
      // If the passenger has left this screen, they find the case in the list.
      if (navigation.isFocused()) open(ticket.id);
    });

  return {
    isShown,
    show: () => setIsShown(true),
    close: () => setIsShown(false),
    draft,
    change: (patch: Partial<Draft>) => setDraft((now) => ({ ...now, ...patch })),
    busy,
    error,
    send,
  };
}
