import { rememberAccount } from '@/core/api/account';
import { isRefusal } from '@/core/api/ambiguousFailure';
import { tell } from '@/core/api/tell';
import { pause } from '@/core/tools/pause';
import type { FareCharge } from '@/domain/money';

const ANSWER_MS = 15_000;
const DOUBT_MS = 30_000;
const PAUSE_MS = 1000;

/** It is still unknown whether the fare was paid. */
export class UnclearFare extends Error {
  override readonly name = 'UnclearFare';

  constructor() {
    super('No sabemos si el pago llegó a hacerse. Revisa tu saldo antes de pagar de otra forma.');
  }
}

/**
 * Confirms or refuses a fare. If the reply is lost, sends the same answer again, for about 30
 * seconds. That is safe, because the service accepts an answer only once, and still reports the
 * result after the charge has ended. A fare that is wrongly reported as failed would be paid again
 * in cash.
 */
export async function answerFare(id: string, accepts: boolean): Promise<Partial<FareCharge>> {
  const path = `/client/fare-charges/${encodeURIComponent(id)}/${accepts ? 'confirm' : 'reject'}`;
  const mustBeSame = rememberAccount();
  let doubt: unknown = null;
  for (let left = DOUBT_MS; left > 0;) {
    const startedAt = performance.now();
    try {
      const answer = await tell<{ charge?: FareCharge } & Partial<FareCharge>>(
        path,
        {},
        { timeout: Math.min(ANSWER_MS, left) },
      );
      return answer?.charge ?? answer ?? {};
    } catch (failure) {
      const isClear = doubt ? speaksOfCharge(failure) : isRefusal(failure);
      if (isClear) throw failure;
      doubt = failure;
    }
    await pause(PAUSE_MS);
    await mustBeSame();
    // In a pocketed phone, no timer runs, so this pause may have lasted for hours.
    left -= Math.min(ANSWER_MS, performance.now() - startedAt);
  }
  // A refused fare isn't paid, whether the driver has heard of the refusal or not.
  throw accepts ? new UnclearFare() : doubt;
}

/** Any other refusal, such as the end of the session, says nothing about the try before it. */
const speaksOfCharge = (failure: unknown) =>
  [404, 409].includes(Number((failure as { status?: unknown } | null)?.status));
