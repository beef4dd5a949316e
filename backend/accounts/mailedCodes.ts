import { randomInt } from 'node:crypto';

import type { Clock } from '../clock';
import { badInput } from '../refusal';
import type { Mail, Outbox } from './outbox';

const MINUTE_MS = 60_000;
const LIFE_MS = 30 * MINUTE_MS;
/**
 * Wrong tries of one caller for one address, over all its codes, before they may try no more for a while.
 * A stranger's must not keep the owner out, but many callers together can't guess on for ever.
 */
const TRIES = { most: 10, forMs: 15 * MINUTE_MS };
const TRIES_OF_ALL = { most: 30, forMs: 60 * MINUTE_MS };
/** Each makes guessing easier, so that only the last ones of an address count. */
const MOST_CODES = 3;

/** Somebody who asked for a code or shows one: an e-mail address, and where the call came from. */
interface Asker {
  email: string;
  caller: string;
}

interface Pending<T> extends Asker {
  code: string;
  expiresAt: number;
  purpose: T;
}

/** Six digits that prove that somebody reads an e-mail address; each code works once. */
export class MailedCodes<T> {
  #pending: Pending<T>[] = [];
  #wrong = new Map<string, { tries: number; until: number }>();

  constructor(
    private readonly kind: Mail['kind'],
    private readonly clock: Clock,
    private readonly outbox: Outbox,
  ) {}

  /** Sends a new code. Earlier ones go on: anybody can ask for one, but only its owner reads them. */
  send({ email, caller }: Asker, purpose: T): void {
    this.#forgetOld(this.clock.now());
    const code = String(randomInt(1_000_000)).padStart(6, '0');
    const expiresAt = this.clock.now() + LIFE_MS;
    const [oldest] = this.#pendingOf(email).slice(0, 1 - MOST_CODES);
    this.#pending = this.#pending.filter((each) => each !== oldest);
    this.#pending.push({ email, caller, code, expiresAt, purpose });
    this.outbox.send({ email, kind: this.kind, code, at: this.clock.iso() });
  }

  /** What the caller had asked for; when they had asked for nothing, what the code was sent for. */
  redeem({ email, caller }: Asker, code: string): T {
    this.#forgetOld(this.clock.now());
    const [own, all] = [`${caller} ${email}`, email];
    const barredUntil = Math.max(
      this.#barredUntil(own, TRIES.most),
      this.#barredUntil(all, TRIES_OF_ALL.most),
    );
    if (barredUntil > 0) {
      const minutes = Math.ceil((barredUntil - this.clock.now()) / MINUTE_MS);
      throw badInput(
        `No pudimos verificar el código: hubo demasiados intentos. Espera ${minutes} min.`,
      );
    }
    const pending = this.#pendingOf(email);
    if (pending.length === 0) {
      throw badInput('No pudimos verificar el código porque venció. Pide uno nuevo.');
    }
    const meant = pending.findLast((each) => each.code === code.trim());
    if (!meant) {
      this.#countWrong(own, TRIES.forMs);
      this.#countWrong(all, TRIES_OF_ALL.forMs);
      throw badInput('No pudimos verificar el código. Revísalo e inténtalo nuevamente.');
    }
    this.#pending = this.#pending.filter((each) => each.email !== email);
    this.#wrong.delete(own);
    const isOwn = meant.caller === caller;
    return (isOwn ? meant : (pending.findLast((each) => each.caller === caller) ?? meant)).purpose;
  }

  #pendingOf(email: string): Pending<T>[] {
    return this.#pending.filter((each) => each.email === email);
  }

  /** 0 for who may try. */
  #barredUntil(key: string, most: number): number {
    const wrong = this.#wrong.get(key);
    return wrong && wrong.tries >= most ? wrong.until : 0;
  }

  #countWrong(key: string, forMs: number): void {
    const tries = (this.#wrong.get(key)?.tries ?? 0) + 1;
    this.#wrong.set(key, { tries, until: this.clock.now() + forMs });
  }

  #forgetOld(now: number): void {
    this.#pending = this.#pending.filter(({ expiresAt }) => expiresAt > now);
    for (const [key, { until }] of this.#wrong) if (until <= now) this.#wrong.delete(key);
  }
}
