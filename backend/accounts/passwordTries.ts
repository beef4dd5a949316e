import type { Clock } from '../clock';
import { Refusal } from '../refusal';

/**
 * The first tries are quick, since people mistype. Later ones are handled one after the other, and
 * slowly enough to make guessing hopeless.
 */
const QUICK_TRIES = 5;
const PAUSE_MS = 5000;
/**
 * The app gives up after twenty seconds. Only somebody who sends many tries at once gets an error.
 */
const LONGEST_WAIT_MS = 15_000;
const FORGOTTEN_MS = 15 * 60_000;
const MOST_KNOWN = 10_000;

interface Tries {
  count: number;
  /** When the last try has its turn, which may be in the future. */
  turnAt: number;
}

/**
 * Slows down guessing. The right password is accepted however many wrong ones came before it, and
 * its owner never has to wait because of a stranger's tries from elsewhere.
 */
export class PasswordTries {
  /** By caller and account, or by session. The latest one is last. */
  #tries = new Map<string, Tries>();

  constructor(private readonly clock: Clock) {}

  async awaitTurn(who: string): Promise<void> {
    const now = this.clock.now();
    const last = this.#tries.get(who);
    const isRecent =
      last && now - last.turnAt < FORGOTTEN_MS && last.turnAt - now <= LONGEST_WAIT_MS;
    const count = (isRecent ? last.count : 0) + 1;
    const isQuick = !isRecent || count <= QUICK_TRIES;
    const turnAt = isQuick ? now : Math.max(now, last.turnAt + PAUSE_MS);
    const wait = turnAt - now;
    if (wait > LONGEST_WAIT_MS) {
      throw new Refusal(503, 'Hay varios intentos en curso. Inténtalo en unos segundos.');
    }
    this.#tries.delete(who);
    this.#tries.set(who, { count, turnAt });
    const [oldest] = this.#tries.keys();
    if (oldest !== undefined && this.#tries.size > MOST_KNOWN) this.#tries.delete(oldest);
    if (wait > 0) await new Promise<void>((resolve) => void this.clock.after(wait, resolve));
  }

  /** The password was right. */
  forget(who: string): void {
    this.#tries.delete(who);
  }
}
