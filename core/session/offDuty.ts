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
 * A driver at work can't leave, whichever page they ask on: nobody would hear of the vehicle any more, while
 * its passengers wait for it or sit in it.
 */
export async function mustBeOffDuty(user: SessionUser | null): Promise<void> {
  if (user?.capabilities?.driver) await refuseAtWork();
}

/**
 * Where nobody seems signed in a driver's unit may be at work all the same: a phone that the finger locks shows
 * no user and goes on following it, and in a browser the driver may have signed in on another page. Nobody else
 * takes the place of that session meanwhile. `newcomer` is the account that signs in; a new one has none yet.
 */
export async function mustNotReplaceDriver(newcomer?: string): Promise<void> {
  if (await isFreeFor(newcomer)) return;
  await refuseAtWork();
}

async function isFreeFor(newcomer: string | undefined): Promise<boolean> {
  const holder = await storedUser();
  if (holder) return holder.id === newcomer;
  // A phone that the finger locks may also lie at home while its driver works with another one: then it follows
  // no unit, and is free for whoever uses it there.
  if (!(await trackedUnit())) return true;
  return newcomer !== undefined && (await opensByFinger(newcomer));
}

const isNobodys = (failure: unknown) =>
  failure instanceof ApiError && [401, 403, 404].includes(failure.status);

async function refuseAtWork() {
  const isAtWork = await within(ANSWER_MS, read<DriverRecord>('/driver/me', { retry: false })).then(
    ({ units }) => units.some(({ status }) => status === 'ACTIVE' || status === 'PAUSED'),
    // Without an answer the phone itself knows whether it follows a unit. What it noted for a driver of long
    // ago counts for nobody who has no driver's side, or no session any more.
    async (failure) => !isNobodys(failure) && Boolean(await trackedUnit()),
  );
  if (isAtWork) throw new Error('Finaliza el recorrido antes de cerrar sesión.');
}
