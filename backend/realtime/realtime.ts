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
  /** What an account has to hear first when it comes back. */
  missedBy: (accountId: string) => [event: string, payload: object][];
}

interface Line {
  socket: Socket;
  send: Send;
  /** Nobody's, before a good token and after its end. */
  accountId: string | null;
  sessionId: string;
  cancelExpiry: () => void;
  /** Its account is no longer heard through it. */
  leave: () => void;
}

/**
 * The app's channels: driver, passenger and public tracking share one address, and an account may
 * have several open. Events go to accounts; what a screen doesn't know it ignores.
 */
export class Realtime {
  #lines = new Set<Line>();

  constructor(private readonly options: Options) {
    const { io, sessions } = options;
    io.use((socket, next) => {
      const { token } = socket.handshake.auth;
      const isGood = !token || this.#claimsOf(token) !== undefined;
      // A refused connection makes the app renew its token; without one it may listen as anybody.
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

  /** Anything may come from outside: an object can even refuse to become a text. */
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

/** Its account is heard no more, and hears nothing, until it shows a good token. */
function sayGoodbye(line: Line): void {
  line.accountId = null;
  line.cancelExpiry();
  line.leave();
  line.send('kelto:auth:error', {});
}

/** One bad message must not end the service for everybody. */
function hear(socket: Socket, event: string, handle: (message: unknown) => void): void {
  socket.on(event, (message: unknown) => {
    try {
      handle(message);
    } catch (error) {
      console.error(`A fault in "${event}":`, error);
    }
  });
}
