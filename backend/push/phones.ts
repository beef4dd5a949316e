import { randomUUID } from 'node:crypto';
import type { Server } from 'socket.io';

import { driverMessageTag, type PushData } from '@/domain/messages';

import type { Sessions } from '../accounts/sessions';
import { isThisMachine } from '../http/thisMachine';
import type { Journal } from '../store/journal';
import { Records } from '../store/records';

const MODES = ['driver', 'passenger'] as const;
export type Mode = (typeof MODES)[number];

/** A phone that gets the notifications of one mode. Its token comes from the push relay. */
export interface Phone {
  readonly token: string;
  readonly mode: Mode;
  readonly accountId: string;
  /** The notifications stop when the session that asked for them ends. */
  readonly sessionId: string;
}

const NEW_PHONE: Omit<Phone, 'token' | 'mode' | 'accountId' | 'sessionId'> = {};

export interface Push {
  title: string;
  body: string;
  data: PushData;
  channelId: 'kelto-conductores' | 'kelto-alertas' | 'kelto-silencioso';
  /** This notification replaces one with the same tag that is still shown. */
  tag?: string;
}

interface Options {
  sessions: Pick<Sessions, 'isAlive'>;
  io: Server;
  journal: Journal;
}

/**
 * Knows which account gets notifications on which phone. There is no relay here: a push goes
 * straight to the simulated phones that are open on this machine. Each has the token that the app
 * got from it.
 */
export class Phones {
  /** A phone belongs to the account that signed in there last, in one mode or both. */
  readonly phones: Records<Phone & { id: string }>;
  #of: (accountId: string) => readonly Phone[];

  constructor(private readonly options: Options) {
    this.phones = new Records('phone', options.journal, NEW_PHONE);
    this.#of = this.phones.index(({ accountId }) => accountId);
    const desk = options.io.of('/phones');
    desk.use((socket, next) => {
      const { token } = socket.handshake.auth;
      const isWelcome = isThisMachine(socket.handshake.address) && typeof token === 'string';
      next(isWelcome ? undefined : new Error('Only phones on this machine'));
    });
    desk.on('connection', (socket) => void socket.join(String(socket.handshake.auth.token)));
  }

  register(phone: Phone): void {
    for (const mode of MODES) {
      const known = this.phones.get(idOf({ ...phone, mode }));
      // An account that signed out without a connection is still registered, maybe in the other
      // mode.
      if (known && known.accountId !== phone.accountId) this.phones.remove(known.id);
    }
    // One session is one phone. Once the relay gives it another token, the old one is useless.
    for (const { mode, token, sessionId } of this.#of(phone.accountId)) {
      const isFormer =
        sessionId === phone.sessionId && mode === phone.mode && token !== phone.token;
      const isOver = !this.options.sessions.isAlive(sessionId);
      if (isFormer || isOver) this.phones.remove(idOf({ mode, token }));
    }
    this.phones.add({ ...phone, id: idOf(phone) });
  }

  forget(phone: Omit<Phone, 'sessionId'>): void {
    const id = idOf(phone);
    if (this.phones.get(id)?.accountId === phone.accountId) this.phones.remove(id);
  }

  forgetAccount(accountId: string): void {
    for (const phone of this.#of(accountId)) this.forget(phone);
  }

  /**
   * Sends a push to the phones on which the account is in this mode. With `butNotIn`, it leaves out
   * phones on which the account is in that mode, too.
   */
  push(accountId: string, mode: Mode, push: Push, butNotIn?: Mode): void {
    const { sessions, io } = this.options;
    const isMessage = mode === 'driver' && isOnlyInPush(push.data);
    const tag = push.tag ?? (isMessage ? driverMessageTag(accountId) + randomUUID() : undefined);
    for (const phone of this.#of(accountId)) {
      const isTold = butNotIn && this.phones.get(idOf({ ...phone, mode: butNotIn }));
      if (!sessions.isAlive(phone.sessionId)) this.forget(phone);
      else if (phone.mode === mode && !isTold) {
        io.of('/phones')
          .to(phone.token)
          .emit('notification', { ...push, tag, data: { ...push.data, tag } });
      }
    }
  }
}

/**
 * Whether the driver can only read a message in its push. The home shows the debt, and the operation
 * screen what concerns a unit.
 */
const isOnlyInPush = ({ unitId, type }: PushData) => !unitId && type !== 'DEBT_LIMIT';

const idOf = ({ mode, token }: Pick<Phone, 'mode' | 'token'>) => `${mode}:${token}`;
