import { randomInt } from 'node:crypto';

import type { Clock } from '../clock';
import { badInput } from '../refusal';

const LIFE_MS = 30 * 60_000;
const TRIES = 10;

/** A message that would go out by e-mail. There is no mail here: the developer reads it. */
export interface Mail {
  email: string;
  kind: 'REGISTRATION' | 'PASSWORD_RESET';
  code: string;
  at: string;
}

interface Pending<T> {
  code: string;
  expiresAt: number;
  triesLeft: number;
  purpose: T;
}

/** Six digits that prove that somebody reads an e-mail address; each code works once. */
export class MailedCodes<T> {
  #pending = new Map<string, Pending<T>>();

  constructor(
    private readonly kind: Mail['kind'],
    private readonly clock: Clock,
    private readonly outbox: Mail[],
  ) {}

  /** Sends a new code; an older one for this address ends. */
  send(email: string, purpose: T): void {
    const code = String(randomInt(1_000_000)).padStart(6, '0');
    const expiresAt = this.clock.now() + LIFE_MS;
    this.#pending.set(email, { code, expiresAt, triesLeft: TRIES, purpose });
    this.outbox.push({ email, kind: this.kind, code, at: this.clock.iso() });
  }

  redeem(email: string, code: string): T {
    const pending = this.#pending.get(email);
    if (!pending || pending.expiresAt <= this.clock.now() || pending.triesLeft === 0) {
      throw badInput('No pudimos verificar el código porque venció. Pide uno nuevo.');
    }
    if (pending.code !== code.trim()) {
      pending.triesLeft -= 1;
      throw badInput('No pudimos verificar el código. Revísalo e inténtalo nuevamente.');
    }
    this.#pending.delete(email);
    return pending.purpose;
  }
}
