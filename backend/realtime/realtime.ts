import type { Server, Socket } from 'socket.io';

import type { Presence } from '../accounts/presence';
import type { Sessions } from '../accounts/sessions';
import type { Clock } from '../clock';
import { paced } from './pacedSocket';
import type { Send } from './pacedSocket';

interface Options {
  io: Server;
  sessions: Sessions;
  clock: Clock;
  presence: Presence;
  /** The events that an account must get first after it was offline. */
  missedBy: (accountId: string) => [event: string, payload: object][];
}

interface Line {
  socket: Socket;
  send: Send;
  /**
   * Null until the socket has sent a valid token, and again after that token or its session has
   * ended.
   */
  accountId: string | null;
  sessionId: string;
  cancelExpiry: () => void;
  /** Tells `Presence` that the account has left this socket. */
  leave: () => void;
}

/**
 * The app's live connections. Drivers, passengers and the public tracking use the same address, and
 * an account may have several connections. Events go to all connections of an account, and screens
 * ignore those that they don't know.
 */
export class Realtime {
  #lines = new Set<Line>();

  constructor(private readonly options: Options) {
    const { io, sessions } = options;
    io.use((socket, next) => {
      const { token } = socket.handshake.auth;
      const isGood = !token || this.#claimsOf(token) !== undefined;
      // Refusing an invalid token makes the app renew it. Without any token, the app may still get
      // public events.
      next(isGood ? undefined : new Error('unauthorized'));
    });
    io.on('connection', (socket) => this.#open(socket));
    sessions.onEnd(() => {
      for (const line of this.#lines) {
        if (line.accountId && !sessions.isAlive(line.sessionId)) sayGoodbye(line);
      }
    });
  }

  send(accountId: string, event: string, payload: object = {}): void {
    for (const line of this.#lines) if (line.accountId === accountId) line.send(event, payload);
  }

  #open(socket: Socket): void {
    const { send, stop } = paced(socket);
    const line: Line = {
      socket,
      send,
      accountId: null,
      sessionId: '',
      cancelExpiry: () => {},
      leave: () => {},
    };
    this.#lines.add(line);
    const { token } = socket.handshake.auth;
    if (token) this.#authenticate(line, token);

    hear(socket, 'kelto:authenticate', (message) =>
      this.#authenticate(line, (message as { token?: unknown } | null | undefined)?.token),
    );
    hear(socket, 'kelto:resync', () => {
      if (!line.accountId) return send('kelto:auth:error', {});
      for (const [event, payload] of this.options.missedBy(line.accountId)) send(event, payload);
      return send('kelto:session:ready', {});
    });
    socket.on('disconnect', () => {
      line.cancelExpiry();
      line.leave();
      stop();
      this.#lines.delete(line);
    });
  }

  /**
   * Checks the type first, since a stranger may send anything, even an object that can't be
   * converted to a string.
   */
  #claimsOf(token: unknown) {
    return typeof token === 'string' ? this.options.sessions.verify(token) : undefined;
  }

  #authenticate(line: Line, token: unknown): void {
    const { clock, presence } = this.options;
    const claims = this.#claimsOf(token);
    if (!claims) return line.send('kelto:auth:error', {});
    line.cancelExpiry();
    line.leave();
    line.accountId = claims.accountId;
    line.sessionId = claims.sessionId;
    line.leave = presence.open(claims.accountId, claims.sessionId);
    line.cancelExpiry = clock.after(claims.expiresAt - clock.now(), () => sayGoodbye(line));
    return undefined;
  }
}

/**
 * Removes the account from a connection, which gets no more of its events until it sends a valid
 * token.
 */
function sayGoodbye(line: Line): void {
  line.accountId = null;
  line.cancelExpiry();
  line.leave();
  line.send('kelto:auth:error', {});
}

/** Handles an event of a socket. An error in one handler must not end the service for everybody. */
function hear(socket: Socket, event: string, handle: (message: unknown) => void): void {
  socket.on(event, (message: unknown) => {
    try {
      handle(message);
    } catch (error) {
      console.error(`Error in the handler of "${event}":`, error);
    }
  });
}
