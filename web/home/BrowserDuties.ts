import { useFocusEffect } from 'expo-router';
import { useCallback, useEffect, useRef, useState } from 'react';

import { appState } from '@/device/app-state';
import { reachability } from '@/device/reachability';
import { useKeltoDriverRealtime } from '@/driver/dispatch/realtime/KeltoDriverRealtimeProvider';
import type { HomeStore } from '@/driver/home/ways';
import { loadAccount } from '@/driver/home/work/homeAnswers';
import type { HomeData } from '@/driver/home/work/useHomeData';
import { useLastUnit } from '@/driver/home/work/useLastUnit';
import { useStoredDirection } from '@/driver/home/work/useStoredDirection';
import { subscribeDriverNotifications } from '@/web/shell/driverNotifications';

const ACCOUNT_MS = 15_000;

interface Props {
  data: Pick<HomeData, 'user' | 'active' | 'unit'>;
  home: HomeStore;
}

/** What a browser page takes care of while the home is open. */
export function BrowserDuties({ data, home }: Props) {
  useLastUnit(home, data.user?.id, data.active && data.unit ? data.unit.id : '');
  useStoredDirection(home);
  useAccountWatch();
  usePassengerNews(home);
  useEffect(
    () =>
      subscribeDriverNotifications((event) => {
        // The same message arrives again when it is opened.
        if (event.interaction === 'received') home.receive(event);
        void loadWhenSeen();
      }),
    [home],
  );
  return null;
}

/**
 * Reloads the account regularly, since other devices may start or stop the unit without telling
 * this page.
 */
function useAccountWatch(): void {
  const wasCovered = useRef(false);
  useFocusEffect(
    useCallback(() => {
      // When the home opens, it loads the account itself.
      if (wasCovered.current) void loadWhenSeen();
      const timer = setInterval(() => void loadWhenSeen(), ACCOUNT_MS);
      const stops = [
        appState.subscribe(() => void loadWhenSeen()),
        reachability.subscribe(() => void loadWhenSeen()),
      ];
      return () => {
        wasCovered.current = true;
        clearInterval(timer);
        stops.forEach((stop) => stop());
      };
    }, []),
  );
}

let isLoading = false;

async function loadWhenSeen(): Promise<void> {
  if (isLoading || appState.current() !== 'active') return;
  isLoading = true;
  try {
    if ((await reachability.current()) !== false) await loadAccount();
  } finally {
    isLoading = false;
  }
}

/** Adds a passenger who is assigned while the home is open to the list of alerts. */
function usePassengerNews(home: HomeStore): void {
  const { event, connected } = useKeltoDriverRealtime();
  // An event from before the home was opened isn't new.
  const [known] = useState(event);
  const last = useRef(0);
  useEffect(() => {
    if (!connected || event?.type !== 'PASSENGER_ASSIGNED') return;
    const { type, payload, receivedAt } = event;
    if (event === known || receivedAt === last.current) return;
    last.current = receivedAt;
    home.receive({
      id: `web-${receivedAt}`,
      title: 'Pasajero asignado',
      body: 'Abre el mapa de operación para consultar la recogida.',
      receivedAt: new Date(receivedAt).toISOString(),
      data: { type, ...payload },
      interaction: 'received',
    });
  }, [event, connected, known, home]);
}
