import type { Socket } from 'socket.io-client';
import { createStore } from 'zustand/vanilla';

import { serviceNow } from '@/core/api/serviceTime';
import { watchChances } from '@/core/realtime/chances';
import { createRevival, type Revival } from '@/core/realtime/revival';
import { loadSockets } from '@/core/realtime/sockets';
import { isVisibleTrackingUnit, trackingSignal } from '@/passenger/maps/trackingSignal';

import { mergeUnitUpdate, type ShownUnit, visibleUnits } from './shownUnits';

/** The id of a trayecto, or all of them. */
export type Followed = { routeId: string } | 'all';

export interface TrackingState {
  connected: boolean;
  /** Whether the list is complete, which means that it came over the current connection. */
  ready: boolean;
  hasConnected: boolean;
  error: string | null;
  /** When the service last sent anything. */
  updatedAt: string | null;
  lastEventAt: number | null;
  /** Every vehicle with its latest position, for components that show a single one. */
  units: ReadonlyMap<string, ShownUnit>;
  /**
   * The same vehicles for lists. It changes when a vehicle appears, leaves or goes silent, but not
   * with every position.
   */
  listed: readonly ShownUnit[];
}

const NOTHING: TrackingState = {
  connected: false,
  ready: false,
  hasConnected: false,
  error: null,
  updatedAt: null,
  lastEventAt: null,
  units: new Map(),
  listed: [],
};

const CLOCK_MS = 10_000;
/** Reports that arrive within this time update the screen together. */
const GATHER_MS = 100;
/**
 * A connection that doesn't answer within this time counts as lost, even if no error was reported.
 */
const ANSWER_MS = 2000;

/** The public channel on which the service sends the vehicles' positions. */
export function createTrackingChannel() {
  const store = createStore<TrackingState>(() => NOTHING);
  let last = '';

  return {
    store,
    /**
     * Returns a function that closes the channel. Following the same vehicles again keeps what was
     * known of them.
     */
    follow(followed: Followed): () => void {
      const next = JSON.stringify(followed);
      if (next !== last) store.setState(NOTHING);
      last = next;
      const close = openConnection(followed, store);
      return () => {
        close();
        store.setState({ connected: false, ready: false });
      };
    },
    forget() {
      last = '';
      store.setState(NOTHING);
    },
  };
}

export type TrackingChannel = ReturnType<typeof createTrackingChannel>;

function openConnection(followed: Followed, store: TrackingChannel['store']): () => void {
  const [name, ...message] =
    followed === 'all' ? (['subscribe-all'] as const) : (['subscribe', followed] as const);
  let socket: Socket | null = null;
  let revival: Revival | null = null;
  let isClosed = false;
  let reports: Report[] = [];
  let gathering: ReturnType<typeof setTimeout> | undefined;

  const lost = () => store.setState({ connected: false, ready: false });

  function listen(created: Socket): Socket {
    created.on('connect', () => {
      store.setState({ connected: true, hasConnected: true, error: null });
      created.emit(`tracking:${name}`, ...message);
    });
    created.on('disconnect', lost);
    created.io.on('reconnect_attempt', lost);
    created.on('connect_error', () =>
      store.setState({ error: 'Conexión en tiempo real no disponible' }),
    );
    created.on('tracking:error', (problem?: { message?: string }) =>
      store.setState({ error: problem?.message || 'No pudimos seguir este trayecto' }),
    );
    created.on('tracking:snapshot', (snapshot?: { units?: unknown; updatedAt?: string }) => {
      reports = [];
      // The connection may have survived a gap in the network, during which it counted as lost.
      store.setState({ connected: true, ready: true });
      tell(byId(visibleUnits(snapshot?.units)), true, snapshot?.updatedAt);
    });
    created.on('unit:location', (report?: Report) => {
      if (!report?.id) return;
      reports.push(report);
      gathering ??= setTimeout(takeReports, GATHER_MS);
    });
    created.on('unit:removed', (gone?: { id?: string; updatedAt?: string }) => {
      if (!gone?.id) return;
      takeReports();
      const units = new Map(store.getState().units);
      tell(units, units.delete(gone.id), gone.updatedAt);
    });
    return created;
  }

  function takeReports(): void {
    clearTimeout(gathering);
    gathering = undefined;
    if (reports.length === 0) return;
    const before = store.getState().units;
    const after = reports.reduce(afterReport, before);
    const isNews = reports.some(({ id }) => aboutOf(before.get(id)) !== aboutOf(after.get(id)));
    const at = reports.at(-1)?.serverSentAt;
    reports = [];
    tell(after, isNews, at);
  }

  /** `isNews` updates the lists too, because a vehicle appeared, left or went silent. */
  function tell(units: TrackingState['units'], isNews: boolean, at?: string): void {
    store.setState({
      units,
      updatedAt: String(at || new Date(serviceNow()).toISOString()),
      lastEventAt: Date.now(),
      ...(isNews && { listed: Array.from(units.values()) }),
    });
  }

  function tick(): void {
    const { units, listed } = store.getState();
    const visible = Array.from(units.values()).filter((unit) => isVisibleTrackingUnit(unit));
    const isSame =
      visible.length === listed.length &&
      visible.every((unit, index) => isSoonAfter(unit, listed[index]));
    if (isSame) return;
    store.setState({
      listed: visible,
      ...(visible.length < units.size && { units: byId(visible) }),
    });
  }

  async function hurry(isReturn = false): Promise<void> {
    try {
      const openSocket = await loadSockets();
      if (isClosed) return;
      socket ??= listen(openSocket({ autoConnect: false }));
      revival ??= createRevival(socket, ANSWER_MS);
      if (!socket.connected) return revival.connect({ isReturn });
      socket.emit(`tracking:${name}`, ...message);
      revival.expectAnswer();
    } catch {
      // The socket client's script couldn't be loaded. The next chance tries again.
    }
  }

  const clock = setInterval(tick, CLOCK_MS);
  const chances = watchChances({
    onChance: (isReturn) => void hurry(isReturn),
    onAway: lost,
  });
  void hurry();

  return () => {
    isClosed = true;
    clearInterval(clock);
    clearTimeout(gathering);
    chances.stop();
    if (socket?.connected) socket.emit(`tracking:un${name}`, ...message);
    revival?.close();
  };
}

/**
 * Lists get new positions this often, well before they would take a moving vehicle for a silent
 * one.
 */
const RENEW_LISTS_MS = 60_000;

const isSoonAfter = (now: ShownUnit, listed: ShownUnit | undefined) =>
  now === listed ||
  (now.id === listed?.id &&
    Date.parse(now.lastSeenAt ?? '') - Date.parse(listed.lastSeenAt ?? '') < RENEW_LISTS_MS);

type Report = ShownUnit & { serverSentAt?: string };

const byId = (units: readonly ShownUnit[]) => new Map(units.map((unit) => [unit.id, unit]));

function afterReport(units: TrackingState['units'], report: Report): TrackingState['units'] {
  const next = new Map(units);
  const [update] = visibleUnits([report]);
  const current = units.get(report.id);
  if (!update) next.delete(report.id);
  else if (current) next.set(update.id, mergeUnitUpdate(current, update));
  else return new Map([[update.id, update], ...units]);
  return next;
}

/** What a vehicle's place in a list depends on. Its card follows everything else by itself. */
const aboutOf = (unit: ShownUnit | undefined) => unit && `${trackingSignal(unit)} ${unit.routeId}`;
