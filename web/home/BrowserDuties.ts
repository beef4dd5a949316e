import { useFocusEffect } from 'expo-router';
import { useCallback, useEffect, useRef, useState } from 'react';

import { appState } from '@/device/app-state';
import { reachability } from '@/device/reachability';
import { useKeltoDriverRealtime } from '@/driver/dispatch/realtime/KeltoDriverRealtimeProvider';
import type { HomeStore } from '@/driver/home/ways';
import { loadAccount } from '@/driver/home/work/homeAnswers';
import { useStoredDirection } from '@/driver/home/work/useStoredDirection';
import { subscribeDriverNotifications } from '@/web/shell/driverNotifications';

const ACCOUNT_MS = 15_000;

/** What a browser page sees to while the home is open. */
export function BrowserDuties({ home }: { home: HomeStore }) {
  useStoredDirection(home);
  useAccountWatch();
  usePassengerNews(home);
  useEffect(
    () =>
      subscribeDriverNotifications((event) => {
        // The same message comes again when it is opened.
        if (event.interaction === 'received') home.receive(event);
        void loadWhenSeen();
      }),
    [home],
  );
  return null;
}

/** The unit may be started and stopped on other devices, which tell this page nothing. */
function useAccountWatch(): void {
  const wasCovered = useRef(false);
  useFocusEffect(
    useCallback(() => {
      // When the home opens, it reads the account itself.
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

/** A passenger who is assigned while the home is open joins the centre of alerts. */
function usePassengerNews(home: HomeStore): void {
  const { event, connected } = useKeltoDriverRealtime();
  // An event that came before the home was opened is no news.
  const [known] = useState(event);
  const last = useRef(0);
  useEffect(() => {
    if (!connected || event?.type !== 'PASSENGER_ASSIGNED') return;
    const { type, receivedAt } = event;
    if (event === known || receivedAt === last.current) return;
    last.current = receivedAt;
    home.receive({
      id: `web-${receivedAt}`,
      title: 'Pasajero asignado',
      body: 'Abre el mapa de operación para consultar la recogida.',
      receivedAt: new Date(receivedAt).toISOString(),
      data: { type },
      interaction: 'received',
    });
  }, [event, connected, known, home]);
}
