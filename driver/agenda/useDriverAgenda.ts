import { useState } from 'react';

import { insist } from '@/core/api/insist';
import { forgetPromises } from '@/core/push/shownNotices';
import { driverHomeAllowed } from '@/core/session/accountRules';
import { useAuth } from '@/core/session/AuthProvider';
import { acceptedTermsAfter } from '@/core/session/terms';
import { useActionWithRefresh } from '@/core/tools/useActionWithRefresh';
import { useServiceClock } from '@/core/tools/useServiceClock';
import type { DriverReservation } from '@/domain/reservations';
import type { ScheduleTab } from '@/domain/schedule';
import { scheduleDay } from '@/domain/venezuelaTime';

import { firstTab, listsOf, nextCommitment, projectedIncome, tabOnceTaken } from './agendaRules';
import { refreshAgenda, useAgenda } from './useDriverReservations';

const EVERY_MS = 30_000;
/**
 * The minimum time that a message stays, so that the driver can read it even if the next reading
 * succeeds.
 */
const READING_MS = 20_000;

/** The state of the driver's agenda, and its actions. */
export function useDriverAgenda(wantedTab: ScheduleTab | null) {
  const { user } = useAuth();
  const isAllowed = driverHomeAllowed(user);
  const { busy, error, setError, answer } = useActionWithRefresh(refreshAgenda);
  const [saidAt, setSaidAt] = useState(0);
  const { data, refetch } = useAgenda(user?.id ?? '', {
    enabled: isAllowed,
    everyMs: busy ? false : EVERY_MS,
  });
  const today = scheduleDay(useServiceClock(EVERY_MS));
  const { items = [], units = [], problem = '', readAt = 0 } = data ?? {};
  const lists = listsOf(items, today);

  const [tab, setTab] = useState<ScheduleTab>(wantedTab ?? 'TODAY');
  const [isTabFound, setIsTabFound] = useState(wantedTab !== null);
  if (!isTabFound && readAt > 0) {
    setIsTabFound(true);
    setTab(firstTab(lists) ?? tab);
  }
  // The agenda may stay open overnight. Follow the ride that was upcoming yesterday and is among
  // today's now.
  const [shownDay, setShownDay] = useState(today);
  if (shownDay !== today) {
    setShownDay(today);
    if (tab === 'UPCOMING' && lists.TODAY.length > 0) setTab('TODAY');
  }

  const [chosenUnit, setChosenUnit] = useState('');
  const unit = units.find(({ id }) => id === chosenUnit) ?? units[0];
  // Keep the suggested unit, too: the next answer may begin with another one.
  if (unit && unit.id !== chosenUnit) setChosenUnit(unit.id);

  const say = (text: string) => {
    setError(text);
    setSaidAt(performance.now());
  };
  /**
   * Sends an action to the service. If only the response was lost, sending it again brings the
   * result.
   */
  const act = (path: string, { body = {}, method = 'POST' as 'POST' | 'DELETE' } = {}) =>
    answer(async () => {
      try {
        await insist(path, body, { method });
      } catch (failure) {
        setSaidAt(performance.now());
        void acceptedTermsAfter('DRIVER_TERMS', failure).then((accepted) => {
          if (accepted) say('Términos aceptados. Pulsa nuevamente la acción.');
        });
        throw failure;
      }
    });
  const pathOf = ({ id }: DriverReservation) => `/driver/scheduled-rides/${encodeURIComponent(id)}`;

  const isSaid = error !== '' && readAt < saidAt + READING_MS;
  const message = isSaid ? error : problem;
  const next = nextCommitment(items);
  return {
    isAllowed,
    busy,
    /** Whether no reading has ended yet, not even with an error. */
    isFirst: data === undefined,
    message,
    /** Whether the figures are up to date. They are hidden while an error is shown. */
    isKnown: data !== undefined && message === '',
    lists,
    tab,
    selectTab: setTab,
    units,
    unit,
    selectUnit: setChosenUnit,
    income: projectedIncome(items),
    next: next && tab !== 'HISTORY' && !lists[tab].includes(next) ? next : null,
    showNext: () => setTab(next && lists.TODAY.includes(next) ? 'TODAY' : 'UPCOMING'),

    refresh: () => {
      if (busy) return;
      setError('');
      // If the agenda is already being read, that is enough.
      void refetch({ cancelRefetch: false });
    },
    accept: async (ride: DriverReservation) => {
      if (!unit) return;
      const isDone = await act(`${pathOf(ride)}/accept`, { body: { unitId: unit.id } });
      if (!isDone) return;
      setTab(tabOnceTaken(ride, today));
      // The message about a series asks for an answer to each of its rides.
      if (ride.seriesId === null) forgetPromises([{ reservationId: ride.id }]);
    },
    confirm: (ride: DriverReservation) => void act(`${pathOf(ride)}/confirm`),
    release: async (ride: DriverReservation) => {
      const isDone = await act(pathOf(ride), { method: 'DELETE' });
      if (isDone) forgetPromises([{ reservationId: ride.id }]);
    },
  };
}
export type DriverAgenda = ReturnType<typeof useDriverAgenda>;
