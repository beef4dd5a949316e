import { ApiError } from '@/core/api/errors';
import { read } from '@/core/api/read';
import { trackedUnit } from '@/core/location/driverTracking';
import { within } from '@/core/tools/within';
import type { DriverRecord } from '@/domain/drivers';
import type { SessionUser } from '@/domain/session';

import { opensByFinger } from './biometrics';
import { storedUser } from './storedSession';

const ANSWER_MS = 3000;

/**
 * Rejects if this driver's unit is at work. Without a session, its position would no longer reach
 * the service, while passengers wait for the vehicle or sit in it.
 */
export async function mustBeOffDuty(user: SessionUser | null): Promise<void> {
  if (user?.capabilities?.driver) await refuseAtWork();
}

/**
 * Rejects if a sign-in would replace the session of a driver whose unit is at work. This can happen
 * even if nobody seems to be signed in: a phone locked by biometrics shows no user but goes on
 * tracking the unit, and in a browser the driver may have signed in on another page. `newcomer` is
 * the id of the account that signs in; leave it out for a new account.
 */
export async function mustNotReplaceDriver(newcomer?: string): Promise<void> {
  if (await isFreeFor(newcomer)) return;
  await refuseAtWork();
}

async function isFreeFor(newcomer: string | undefined): Promise<boolean> {
  const holder = await storedUser();
  if (holder) return holder.id === newcomer;
  // A locked phone may also lie at home while its driver works with another one. Then it tracks no
  // unit, and anybody may use it.
  if (!(await trackedUnit())) return true;
  return newcomer !== undefined && (await opensByFinger(newcomer));
}

const isNobodys = (failure: unknown) =>
  failure instanceof ApiError && [401, 403, 404].includes(failure.status);

async function refuseAtWork() {
  const isAtWork = await within(ANSWER_MS, read<DriverRecord>('/driver/me', { retry: false })).then(
    ({ units }) => units.some(({ status }) => status === 'ACTIVE' || status === 'PAUSED'),
    // Without an answer, check whether the phone itself tracks a unit. But that may be left over
    // from an earlier driver: ignore it if this user isn't a driver or the session is over.
    async (failure) => !isNobodys(failure) && Boolean(await trackedUnit()),
  );
  if (isAtWork) throw new Error('Finaliza el recorrido antes de cerrar sesión.');
}
