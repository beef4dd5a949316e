import type { Socket } from 'socket.io-client';
import { createStore } from 'zustand/vanilla';

import { getRealtimeAccessToken } from '@/core/api/client';
import { appState } from '@/device/app-state';

import { watchChances } from './chances';
import { createRevival, type Revival } from './revival';
import { loadSockets } from './sockets';

export interface ChannelEvent<Type extends string = string> {
  type: Type;
  payload: object;
  receivedAt: number;
}

export interface ChannelState<Type extends string = string> {
  connected: boolean;
  /** Whether it has been connected since the channel was opened. */
  hasConnected: boolean;
  /** The latest event. It is only a reason to read again what it is about. */
  event: ChannelEvent<Type> | null;
  /** Counts the connections, even when the channel is closed and opened again. */
  connectionEpoch: number;
}

/** The state of the connection, as the screens name it. */
export function connectionStateOf({ connected, hasConnected }: ChannelState) {
  if (connected) return 'LIVE';
  return hasConnected ? 'RECONNECTING' : 'CONNECTING';
}

const CLOSED = { connected: false, hasConnected: false, event: null };

/**
 * The shortest time between two renewals of the token, after a lost connection and after a refusal.
 */
const RENEW_AFTER_LOST_MS = 5000;
const RENEW_AFTER_REFUSAL_MS = 2500;
/** A connection that lasted this long was a working one. */
const STEADY_MS = 5000;
/** A connection that hasn't answered after this time counts as lost. */
const ANSWER_MS = 2500;

/**
 * A socket for the signed-in account. While it is open, it renews its token and reconnects by
 * itself. `types` maps the names of the service's events to the app's own.
 */
export function createSignedInChannel<Type extends string>(types: Record<string, Type>) {
  const store = createStore<ChannelState<Type>>(() => ({ ...CLOSED, connectionEpoch: 0 }));
  let connection: ReturnType<typeof openConnection> | null = null;

  function close() {
    connection?.close();
    connection = null;
    store.setState(CLOSED);
  }
  return {
    store,
    /** Opens the channel. Returns a function that closes it. */
    open() {
      close();
      const own = openConnection(types, {
        onConnected: () =>
          store.setState(({ connectionEpoch }) => ({
            connected: true,
            hasConnected: true,
            connectionEpoch: connectionEpoch + 1,
          })),
        onLost: () => store.setState({ connected: false }),
        onAlive: () => store.getState().connected || store.setState({ connected: true }),
        onEvent: (event) => store.setState({ event }),
      });
      connection = own;
      return () => {
        if (connection === own) close();
      };
    },
    /** Asks for a fresh state, and connects if there is no connection. */
    resync: () => connection?.resync(),
  };
}

interface Handlers<Type extends string> {
  onConnected(): void;
  onLost(): void;
  /** Called when something has arrived, so the connection has survived a gap in the network. */
  onAlive(): void;
  onEvent(event: ChannelEvent<Type>): void;
}

function openConnection<Type extends string>(
  types: Record<string, Type>,
  handlers: Handlers<Type>,
) {
  let socket: Socket | null = null;
  let isClosed = false;
  let isAuthenticating = false;
  let renewedAt = -Infinity;
  /** By the phone's clock, since the other one stops while the phone sleeps. */
  let connectedAt = -Infinity;
  let revival: Revival | null = null;
  let renewLater: ReturnType<typeof setTimeout> | undefined;

  /**
   * Connects, or sends the token over an open connection. Does nothing while another call is
   * running.
   */
  async function authenticate({ renewed = false, isReturn = false } = {}) {
    if (isClosed || isAuthenticating) return;
    isAuthenticating = true;
    try {
      const token = await getRealtimeAccessToken(renewed);
      const openSocket = await loadSockets();
      if (isClosed || !token) return;
      socket ??= listen(openSocket({ autoConnect: false }));
      revival ??= createRevival(socket, ANSWER_MS);
      socket.auth = { token };
      if (!socket.connected) return revival.connect({ canWait: renewed, isReturn });
      socket.emit('kelto:authenticate', { token });
      socket.emit('kelto:resync');
      revival.expectAnswer();
    } catch {
      // The token or the client's script couldn't be loaded: the next good moment tries again.
    } finally {
      isAuthenticating = false;
    }
  }

  /** Renews the token, but not before this time has passed since the last renewal. */
  function renewAfter(pauseMs: number) {
    const wait = renewedAt + pauseMs - performance.now();
    if (wait > 0) renewLater ??= setTimeout(renew, wait);
    else renew();
  }

  function renew() {
    clearTimeout(renewLater);
    renewLater = undefined;
    renewedAt = performance.now();
    void authenticate({ renewed: true });
  }

  function listen(created: Socket): Socket {
    created.on('connect', () => {
      connectedAt = Date.now();
      clearTimeout(renewLater);
      renewLater = undefined;
      handlers.onConnected();
      created.emit('kelto:resync');
    });
    created.on('disconnect', (reason) => {
      handlers.onLost();
      if (reason === 'io server disconnect') renewAfter(RENEW_AFTER_LOST_MS);
      // Android runs no timers in the background, so the client wouldn't connect again by itself. But
      // don't try at once if each connection ends soon.
      else if (appState.current() === 'background' && Date.now() - connectedAt > STEADY_MS) {
        void authenticate();
      }
    });
    created.on('connect_error', () => {
      handlers.onLost();
      // The client tries again by itself, unless the service has refused it.
      const isRefused = !created.active;
      const isLongAgo = performance.now() - renewedAt > RENEW_AFTER_LOST_MS;
      if (isRefused || isLongAgo) renewAfter(RENEW_AFTER_LOST_MS);
    });
    created.io.on('reconnect_attempt', handlers.onLost);
    created.onAny(() => chances.isAway() || handlers.onAlive());
    created.on('kelto:auth:error', () => renewAfter(RENEW_AFTER_REFUSAL_MS));
    for (const [name, type] of Object.entries(types)) {
      created.on(name, (payload?: object) =>
        handlers.onEvent({ type, payload: payload ?? {}, receivedAt: Date.now() }),
      );
    }
    return created;
  }

  const resync = () => void authenticate();
  const chances = watchChances({
    onChance: (isReturn) => void authenticate({ isReturn }),
    onAway: handlers.onLost,
  });
  resync();

  return {
    resync,
    close() {
      isClosed = true;
      clearTimeout(renewLater);
      chances.stop();
      revival?.close();
    },
  };
}
