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
  /** The events that an account must get first when it comes back. */
  missedBy: (accountId: string) => [event: string, payload: object][];
}

interface Line {
  socket: Socket;
  send: Send;
  /** Null before the socket has shown a valid token, and after that has ended. */
  accountId: string | null;
  sessionId: string;
  cancelExpiry: () => void;
  /** Marks the account as gone from this socket. */
  leave: () => void;
}

/**
 * The app's channels: driver, passenger and public tracking share one address, and an account may
 * have several open. Events go to accounts; a screen ignores those that it doesn't know.
 */
export class Realtime {
  #lines = new Set<Line>();

  constructor(private readonly options: Options) {
    const { io, sessions } = options;
    io.use((socket, next) => {
      const { token } = socket.handshake.auth;
      const isGood = !token || this.#claimsOf(token) !== undefined;
      // Refusing a bad token makes the app renew it. Without any token it may hear what is public.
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

  /** Checks the type first: a stranger may send anything, even an object that can't be turned into a text. */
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

/** Takes the account away from a socket. It gets no more events until it shows a valid token. */
function sayGoodbye(line: Line): void {
  line.accountId = null;
  line.cancelExpiry();
  line.leave();
  line.send('kelto:auth:error', {});
}

/** Handles a socket's event. A faulty message must not end the service for everybody. */
function hear(socket: Socket, event: string, handle: (message: unknown) => void): void {
  socket.on(event, (message: unknown) => {
    try {
      handle(message);
    } catch (error) {
      console.error(`Error in the handler of "${event}":`, error);
    }
  });
}
