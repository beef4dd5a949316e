import { randomInt } from 'node:crypto';

import type { Clock } from '../clock';
import { Counts } from '../counts';
import { badInput } from '../refusal';
import type { Mail, Outbox } from './outbox';

const MINUTE_MS = 60_000;
const LIFE_MS = 30 * MINUTE_MS;

/** How to get another code. Only the registration has a button for it. */
const AGAIN = {
  REGISTRATION: 'Pide uno nuevo.',
  PASSWORD_RESET: 'Vuelve atrás para pedir otro.',
} satisfies Record<Mail['kind'], string>;

/**
 * The limits for wrong codes: from one caller for one address, from all callers for one address,
 * and from one person for all addresses. A stranger's wrong codes must not lock out the owner, but
 * nobody may go on guessing for ever. A whole town may call from one IP address. So a phone that
 * shows the key with which it asked for a code has its own count for the last limit.
 */
const WRONG = {
  ofCallerAtAddress: { most: 10, forMs: 15 * MINUTE_MS },
  // More than a single caller can reach in that hour.
  atAddress: { most: 50, forMs: 60 * MINUTE_MS },
  ofOne: { most: 100, forMs: 60 * MINUTE_MS },
};
/** How many codes may be valid for an address at the same time. Each one makes guessing easier. */
const MOST_CODES = 3;
/** The most mails for one address, so that strangers can't fill anybody's mailbox. */
const MAILS = { most: 10, forMs: LIFE_MS };

/** Somebody who asks for a code or enters one. */
interface Asker {
  email: string;
  /** The IP address of the call. It changes while a phone moves, and a whole town may share one. */
  caller: string;
  /** A secret that the person's phone has created and shows to nobody else. */
  key?: string;
}

const isSame = (one: Asker, other: Asker): boolean =>
  one.key && other.key ? one.key === other.key : one.caller === other.caller;

interface Pending<T> extends Asker {
  code: string;
  expiresAt: number;
  purpose: T;
}

interface Redeemed<T> {
  purpose: T;
  /** False if requests of several people were waiting, and this one may be somebody else's. */
  isOwn: boolean;
}

/** Six-digit codes that prove that somebody can read an e-mail address. Each code works once. */
export class MailedCodes<T> {
  #pending: Pending<T>[] = [];
  readonly #mails: Counts;
  readonly #wrong: Counts;

  constructor(
    private readonly kind: Mail['kind'],
    private readonly clock: Clock,
    private readonly outbox: Outbox,
  ) {
    this.#mails = new Counts(clock);
    this.#wrong = new Counts(clock);
  }

  /**
   * Sends a code. Earlier ones stay valid, so that a stranger who asks for codes can't make the
   * owner's useless. From somebody's fourth request on, each replaces their own oldest one. If
   * there are already enough codes, the newest one also counts for this request.
   */
  send(asker: Asker, purpose: T): void {
    const { email } = asker;
    this.#forgetOld();
    const own = this.#pendingOf(email).filter((each) => isSame(each, asker));
    const [oldest] = own.slice(0, 1 - MOST_CODES);
    this.#pending = this.#pending.filter((each) => each !== oldest);

    const known = new Set(this.#pendingOf(email).map(({ code }) => code));
    const newest = [...known].at(-1);
    const isFull = this.#mails.endOf(email, MAILS.most) > 0;
    const code =
      newest && (isFull || known.size >= MOST_CODES)
        ? newest
        : String(randomInt(1_000_000)).padStart(6, '0');
    const expiresAt = this.clock.now() + LIFE_MS;
    this.#pending.push({ ...asker, code, expiresAt, purpose });
    if (isFull) return;
    this.#mails.add(email, MAILS.forMs);
    this.outbox.send({ email, kind: this.kind, code, at: this.clock.iso() });
  }

  /**
   * Returns what this person asked for or, if they didn't ask for anything, what the code was sent
   * for.
   */
  redeem(asker: Asker, code: string): Redeemed<T> {
    const { email, caller, key } = asker;
    this.#forgetOld();
    const hasAsked = key && this.#pendingOf(email).some((each) => each.key === key);
    const one = hasAsked ? `key ${key}` : caller;
    // This count ignores the key. With new keys, a single stranger could otherwise go on until the
    // address is locked for its owner, too.
    const own = `${caller} ${email}`;
    const barredUntil = Math.max(
      this.#wrong.endOf(own, WRONG.ofCallerAtAddress.most),
      this.#wrong.endOf(email, WRONG.atAddress.most),
      this.#wrong.endOf(one, WRONG.ofOne.most),
    );
    if (barredUntil > 0) {
      const minutes = Math.ceil((barredUntil - this.clock.now()) / MINUTE_MS);
      throw badInput(
        `No pudimos verificar el código: hubo demasiados intentos. Espera ${minutes} min.`,
      );
    }
    const pending = this.#pendingOf(email);
    if (pending.length === 0) {
      throw badInput(`No pudimos verificar el código porque venció. ${AGAIN[this.kind]}`);
    }
    const meant = pending.filter((each) => each.code === code.trim());
    if (meant.length === 0) {
      this.#wrong.add(own, WRONG.ofCallerAtAddress.forMs);
      this.#wrong.add(email, WRONG.atAddress.forMs);
      this.#wrong.add(one, WRONG.ofOne.forMs);
      throw badInput('No pudimos verificar el código. Revísalo e inténtalo nuevamente.');
    }
    this.#pending = this.#pending.filter((each) => each.email !== email);
    this.#wrong.forget(own);
    this.#mails.forget(email);
    const isAskers = (each: Pending<T>) => isSame(each, asker);
    // If somebody has corrected their request, the last one counts, whichever code they enter.
    // Several people may share an IP address, and there the code tells them apart.
    const asked =
      pending.findLast((each) => key && each.key === key) ??
      meant.findLast(isAskers) ??
      pending.findLast(isAskers);
    const [sent] = meant.slice(-1);
    const isOfOne = pending.every((each) => isSame(each, sent!));
    return { purpose: (asked ?? sent!).purpose, isOwn: asked !== undefined || isOfOne };
  }

  #pendingOf(email: string): Pending<T>[] {
    return this.#pending.filter((each) => each.email === email);
  }

  #forgetOld(): void {
    const now = this.clock.now();
    this.#pending = this.#pending.filter(({ expiresAt }) => expiresAt > now);
  }
}
