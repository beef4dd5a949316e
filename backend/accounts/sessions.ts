import { sign, verify } from 'jsonwebtoken';
import { createHmac, createSecretKey, timingSafeEqual } from 'node:crypto';
import type { KeyObject } from 'node:crypto';

import { DAY_MS } from '@/domain/venezuelaTime';

import type { Clock } from '../clock';
import { newId } from '../ids';
import { Refusal } from '../refusal';
import type { Journal } from '../store/journal';
import { Records } from '../store/records';

const REFRESH_DAYS = 30;
// The app and its background task may renew at the same moment, and both must stay signed in.
const SUCCESSOR_MS = 60_000;
/**
 * Far more devices than anybody has. Without a limit, endless sign-ins would fill the service's
 * memory.
 */
const MOST_SESSIONS = 100;

/**
 * A signed-in device. Each renewal gives it a new refresh token. The old one stops working once the
 * device has received the new one and a minute has passed.
 */
type Session = Readonly<SessionFields>;

interface SessionFields {
  id: string;
  accountId: string;
  /** Number of the newest refresh token. */
  current: number;
  /** The number of the newest token that the device has certainly received. */
  received: number;
  /** When recent tokens were replaced, by token number. */
  replacedAt: Readonly<Record<number, number>>;
  renewedAt: number;
  beganAt: number;
}

const NEW_SESSION: Omit<Session, 'id' | 'accountId' | 'renewedAt'> = {
  beganAt: 0,
  current: 0,
  received: 0,
  replacedAt: {},
};

export interface Tokens {
  token: string;
  refreshToken: string;
}

interface Claims {
  accountId: string;
  sessionId: string;
  expiresAt: number;
  /** The number of the refresh token that was sent with this access token. */
  received: number;
}
const MOST_GENUINE = 20_000;

interface Options {
  clock: Clock;
  secret: string;
  accessTokenSeconds: number;
  journal: Journal;
  /** Whether the session belongs to the phone in a vehicle that is at work. */
  isAtWork?: (session: Pick<Session, 'id' | 'accountId'>) => boolean;
  /**
   * Called with the id of each session that has ended, except that of the phone in a vehicle at
   * work: it still matters when that phone was last heard from.
   */
  onGone?: (id: string) => void;
}

export class Sessions {
  readonly sessions: Records<Session>;
  #of: (accountId: string) => readonly Session[];
  #onEnd = () => {};
  /** Kept as a key object, since a text would have to be read again for each token. */
  readonly #key: KeyObject;
  /**
   * The contents of tokens whose signature was right. An open home screen sends the same token
   * hundreds of times.
   */
  #genuine = new Map<string, Claims>();

  constructor(private readonly options: Options) {
    this.#key = createSecretKey(options.secret, 'utf8');
    this.sessions = new Records('session', options.journal, NEW_SESSION);
    this.#of = this.sessions.index(({ accountId }) => accountId);
  }

  of(accountId: string): Session[] {
    return this.#of(accountId).filter((session) => this.#lives(session));
  }

  /** Deletes the sessions that have expired. */
  forgetOld(): void {
    this.end(...this.sessions.all().filter((session) => !this.#lives(session)));
  }

  isAlive(id: string): boolean {
    const session = this.sessions.get(id);
    return session !== undefined && this.#lives(session);
  }

  /** 0 if the session has ended. */
  beganAt(id: string): number {
    return this.sessions.get(id)?.beganAt ?? 0;
  }

  begin(accountId: string): Tokens {
    const now = this.options.clock.now();
    const times = { beganAt: now, renewedAt: now };
    const session = { ...NEW_SESSION, id: newId('session'), accountId, ...times };
    this.#makeRoom(accountId);
    this.sessions.add(session);
    return this.#tokens(session);
  }

  /**
   * If an account has too many sessions, ends those of the devices that have been silent for the
   * longest time. A driver at work stays signed in, even if somebody signs in again and again.
   */
  #makeRoom(accountId: string): void {
    const { isAtWork } = this.options;
    const all = this.#of(accountId);
    const tooMany = Math.max(0, all.length + 1 - MOST_SESSIONS);
    const silentFirst = all
      .filter((session) => !isAtWork?.(session))
      .toSorted((a, b) => a.renewedAt - b.renewedAt);
    this.end(...silentFirst.slice(0, tooMany));
  }

  /**
   * Refuses with 403 if the session has ended, and with 401 if the token was replaced and the app
   * may have a newer one.
   */
  renew(refreshToken: string): Tokens {
    const { id, number } = this.#read(refreshToken);
    const session = this.sessions.get(id);
    if (!session || !this.#lives(session)) throw sessionOver();

    const now = this.options.clock.now();
    const isFresh = (at: number | undefined) => at !== undefined && now - at <= SUCCESSOR_MS;
    if (number < session.current) {
      // The answer with the newer token may have been lost on a road without signal.
      const isNewestReceived = number >= session.received;
      if (isNewestReceived || isFresh(session.replacedAt[number])) return this.#tokens(session);
      throw new Refusal(401, 'Esta sesión se renovó.');
    }
    const replaced = Object.entries(session.replacedAt).filter(([, at]) => isFresh(at));
    this.sessions.update(session, {
      received: number,
      replacedAt: { ...Object.fromEntries(replaced), [number]: now },
      current: number + 1,
      renewedAt: now,
    });
    return this.#tokens(session);
  }

  /** The session that a refresh token belongs to, when there is one. */
  find(refreshToken: string): Session | undefined {
    try {
      return this.sessions.get(this.#read(refreshToken).id);
    } catch {
      return undefined;
    }
  }

  end(...sessions: Session[]): void {
    for (const session of sessions) this.sessions.remove(session.id);
    if (sessions.length > 0) this.#onEnd();
    const { isAtWork, onGone } = this.options;
    for (const session of sessions) if (!isAtWork?.(session)) onGone?.(session.id);
  }

  /** Calls `listener` as soon as sessions have ended. */
  onEnd(listener: () => void): void {
    this.#onEnd = listener;
  }

  /**
   * The account and session of an access token, and when it expires (in milliseconds); undefined if
   * it is invalid.
   */
  verify(token: string): Omit<Claims, 'received'> | undefined {
    const claims = this.#genuine.get(token) ?? this.#claimsOf(token);
    if (!claims || claims.expiresAt <= this.options.clock.now()) return undefined;
    const session = this.sessions.get(claims.sessionId);
    // An access token ends with its session, even if it hasn't expired yet.
    if (!session || !this.#lives(session)) return undefined;
    const { received } = claims;
    if (received > session.received) this.sessions.update(session, { received });
    return claims;
  }

  #claimsOf(token: string): Claims | undefined {
    try {
      const claims = verify(token, this.#key, { algorithms: ['HS256'], ignoreExpiration: true });
      if (typeof claims === 'string' || !claims.sub || !claims.exp) return undefined;
      const read: Claims = {
        accountId: claims.sub,
        sessionId: String(claims.sid),
        expiresAt: claims.exp * 1000,
        received: Number(claims.seq),
      };
      if (this.#genuine.size >= MOST_GENUINE) this.#genuine.clear();
      this.#genuine.set(token, read);
      return read;
    } catch {
      return undefined;
    }
  }

  #lives({ renewedAt }: Session): boolean {
    return this.options.clock.now() - renewedAt < REFRESH_DAYS * DAY_MS;
  }

  #tokens({ id, accountId, current }: Session): Tokens {
    const { clock, accessTokenSeconds } = this.options;
    const iat = Math.floor(clock.now() / 1000);
    const claims = { sub: accountId, sid: id, seq: current, iat, exp: iat + accessTokenSeconds };
    const body = `${id}.${current}`;
    return { token: sign(claims, this.#key), refreshToken: `${body}.${this.#seal(body)}` };
  }

  #read(refreshToken: string): { id: string; number: number } {
    const [id = '', number = '', seal = ''] = refreshToken.split('.');
    const expected = Buffer.from(this.#seal(`${id}.${number}`));
    const given = Buffer.from(seal);
    if (given.length !== expected.length || !timingSafeEqual(given, expected)) throw sessionOver();
    return { id, number: Number(number) };
  }

  #seal(text: string): string {
    return createHmac('sha256', this.#key).update(`refresh:${text}`).digest('base64url');
  }
}

const sessionOver = () => new Refusal(403, 'Tu sesión terminó. Inicia sesión nuevamente.');
