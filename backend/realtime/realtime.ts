import type { Server, Socket } from 'socket.io';

import type { Sessions } from '../accounts/sessions';
import type { Clock } from '../clock';
import { paced } from './pacedSocket';
import type { Send } from './pacedSocket';

interface Options {
  io: Server;
  sessions: Sessions;
  clock: Clock;
  /** What an account has to hear first when it comes back. */
  missedBy: (accountId: string) => [event: string, payload: object][];
}

interface Line {
  socket: Socket;
  send: Send;
  /** Nobody's, before a good token and after its end. */
  accountId: string | null;
  cancelExpiry: () => void;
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
      // A refused connection makes the app renew its token; without one it may listen as anybody.
      next(!token || sessions.verify(String(token)) ? undefined : new Error('unauthorized'));
    });
    io.on('connection', (socket) => this.#open(socket));
  }

  send(accountId: string, event: string, payload: object = {}): void {
    for (const line of this.#lines) if (line.accountId === accountId) line.send(event, payload);
  }

  #open(socket: Socket): void {
    const { send, stop } = paced(socket);
    const line: Line = { socket, send, accountId: null, cancelExpiry: () => {} };
    this.#lines.add(line);
    const { token } = socket.handshake.auth;
    if (token) this.#authenticate(line, token);

    socket.on('kelto:authenticate', (message?: { token?: unknown }) =>
      this.#authenticate(line, message?.token),
    );
    socket.on('kelto:resync', () => {
      if (!line.accountId) return send('kelto:auth:error', {});
      for (const [event, payload] of this.options.missedBy(line.accountId)) send(event, payload);
      return send('kelto:session:ready', {});
    });
    socket.on('disconnect', () => {
      line.cancelExpiry();
      stop();
      this.#lines.delete(line);
    });
  }

  #authenticate(line: Line, token: unknown): void {
    const { sessions, clock } = this.options;
    const claims = sessions.verify(String(token));
    if (!claims) return line.send('kelto:auth:error', {});
    line.cancelExpiry();
    line.accountId = claims.accountId;
    line.cancelExpiry = clock.after(claims.expiresAt - clock.now(), () => {
      line.accountId = null;
      line.send('kelto:auth:error', {});
    });
    return undefined;
  }
}
