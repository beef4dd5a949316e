import { randomInt } from 'node:crypto';

import type { Clock } from '../clock';
import { badInput } from '../refusal';

const LIFE_MS = 30 * 60_000;
/** Wrong tries for one address, over all its codes, before nobody may try for a while. */
const TRIES = 10;
const BLOCK_MS = 15 * 60_000;
/** Anybody can have one sent: only the last ones are kept. */
const MOST_MAILS = 100;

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
  purpose: T;
}

/** Six digits that prove that somebody reads an e-mail address; each code works once. */
export class MailedCodes<T> {
  #pending = new Map<string, Pending<T>>();
  #wrong = new Map<string, { tries: number; until: number }>();

  constructor(
    private readonly kind: Mail['kind'],
    private readonly clock: Clock,
    private readonly outbox: Mail[],
  ) {}

  /** Sends a new code; an older one for this address ends. */
  send(email: string, purpose: T): void {
    this.#forgetOld(this.clock.now());
    const code = String(randomInt(1_000_000)).padStart(6, '0');
    const expiresAt = this.clock.now() + LIFE_MS;
    this.#pending.set(email, { code, expiresAt, purpose });
    this.outbox.push({ email, kind: this.kind, code, at: this.clock.iso() });
    if (this.outbox.length > MOST_MAILS) this.outbox.shift();
  }

  redeem(email: string, code: string): T {
    const now = this.clock.now();
    this.#forgetOld(now);
    const wrong = this.#wrong.get(email);
    if (wrong && wrong.tries >= TRIES) {
      throw badInput('Demasiados intentos con códigos incorrectos. Espera 15 minutos.');
    }
    const pending = this.#pending.get(email);
    if (!pending) throw badInput('No pudimos verificar el código porque venció. Pide uno nuevo.');
    if (pending.code !== code.trim()) {
      this.#wrong.set(email, { tries: (wrong?.tries ?? 0) + 1, until: now + BLOCK_MS });
      throw badInput('No pudimos verificar el código. Revísalo e inténtalo nuevamente.');
    }
    this.#pending.delete(email);
    this.#wrong.delete(email);
    return pending.purpose;
  }

  #forgetOld(now: number): void {
    for (const [email, { expiresAt }] of this.#pending) {
      if (expiresAt <= now) this.#pending.delete(email);
    }
    for (const [email, { until }] of this.#wrong) if (until <= now) this.#wrong.delete(email);
  }
}
