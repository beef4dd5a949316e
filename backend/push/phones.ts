import type { Server } from 'socket.io';

import type { Sessions } from '../accounts/sessions';
import { isThisMachine } from '../http/thisMachine';

export type Mode = 'driver' | 'passenger';

/** A phone that wants the messages of one mode. Its token comes from the push relay. */
export interface Phone {
  token: string;
  mode: Mode;
  accountId: string;
  /** The messages end with the session that asked for them. */
  sessionId: string;
}

export interface Push {
  title: string;
  body: string;
  data: { type: string; targetMode: string } & Record<string, string>;
  channelId: 'kelto-conductores' | 'kelto-alertas' | 'kelto-silencioso';
}

interface Options {
  sessions: Sessions;
  io: Server;
  changed: () => void;
}

/**
 * Knows who listens on which phone. There is no relay here: a push goes straight to the simulated
 * phones that are open on this machine, each with the token that the app got from it.
 */
export class Phones {
  #phones: Phone[] = [];

  constructor(private readonly options: Options) {
    const desk = options.io.of('/phones');
    desk.use((socket, next) => {
      const { token } = socket.handshake.auth;
      const isWelcome = isThisMachine(socket.handshake.address) && typeof token === 'string';
      next(isWelcome ? undefined : new Error('Only phones on this machine'));
    });
    desk.on('connection', (socket) => void socket.join(String(socket.handshake.auth.token)));
  }

  all(): Phone[] {
    return this.#phones;
  }

  restore(phones: Phone[]): void {
    this.#phones = phones;
  }

  /** One phone belongs to one account in each mode: the last one that signed in there. */
  register(phone: Phone): void {
    const { sessions, changed } = this.options;
    const others = this.#phones.filter(
      ({ token, mode, sessionId }) =>
        !(token === phone.token && mode === phone.mode) && sessions.isAlive(sessionId),
    );
    this.#phones = [...others, phone];
    changed();
  }

  forget({ token, mode, accountId }: Omit<Phone, 'sessionId'>): void {
    this.#phones = this.#phones.filter(
      (phone) => phone.token !== token || phone.mode !== mode || phone.accountId !== accountId,
    );
    this.options.changed();
  }

  push(accountId: string, mode: Mode, push: Push): void {
    const { sessions, io } = this.options;
    for (const phone of this.#phones) {
      const isMeant = phone.accountId === accountId && phone.mode === mode;
      if (isMeant && sessions.isAlive(phone.sessionId)) {
        io.of('/phones').to(phone.token).emit('notification', push);
      }
    }
  }
}
