import { randomInt } from 'node:crypto';

import type { Clock } from '../clock';
import { Counts } from '../counts';
import { badInput } from '../refusal';
import type { Mail, Outbox } from './outbox';

const MINUTE_MS = 60_000;
const LIFE_MS = 30 * MINUTE_MS;

/**
 * Wrong tries before there may be no more for a while. A stranger's must not keep the owner out, but neither
 * may many callers guess on for ever at one address, nor one person at all of them. A whole town may call from
 * one place, and mistypes: whoever shows the key with which they asked for the code pays for no neighbour's tries
 * at other addresses.
 */
const WRONG = {
  ofCallerAtAddress: { most: 10, forMs: 15 * MINUTE_MS },
  // More than one caller comes to within that hour.
  atAddress: { most: 50, forMs: 60 * MINUTE_MS },
  ofOne: { most: 100, forMs: 60 * MINUTE_MS },
};
/** Each code that counts makes guessing easier. */
const MOST_CODES = 3;
/** How many mails an address gets at most: strangers must not fill anybody's mailbox. */
const MAILS = { most: 10, forMs: LIFE_MS };

/** Somebody who asked for a code or shows one. */
interface Asker {
  email: string;
  /** Where the call came from. Phones change it on their way, and a whole town may share one. */
  caller: string;
  /** Made by the asker's phone, which tells it to nobody else. */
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
  /** False where several people's requests wait, and nobody can tell which is whose. */
  isOwn: boolean;
}

/** Six digits that prove that somebody reads an e-mail address; each code works once. */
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
   * Sends a code. Earlier ones stay valid, since anybody can ask for one but only the address's owner reads
   * them: a new code pushes out only its own asker's oldest. When there are enough codes, the newest counts
   * for this request, too.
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

  /** What the asker had asked for; when they had asked for nothing, what the code was sent for. */
  redeem(asker: Asker, code: string): Redeemed<T> {
    const { email, caller, key } = asker;
    this.#forgetOld();
    const hasAsked = key && this.#pendingOf(email).some((each) => each.key === key);
    const one = hasAsked ? `key ${key}` : caller;
    // Counted whatever key is shown: with ever new ones a single stranger would bar the address to its owner.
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
      throw badInput('No pudimos verificar el código porque venció. Pide uno nuevo.');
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
    // Who corrects what they asked for means the last, whichever code they enter. Several people may share
    // an address, and there the code tells them apart.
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
