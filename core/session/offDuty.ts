import { read } from '@/core/api/read';
import { trackedUnit } from '@/core/location/driverTracking';
import { within } from '@/core/tools/within';
import type { DriverRecord } from '@/domain/drivers';
import type { SessionUser } from '@/domain/session';

const ANSWER_MS = 3000;

/**
 * A driver at work can't leave, whichever page they ask on: nobody would hear of the vehicle any more, while
 * its passengers wait for it or sit in it.
 */
export async function mustBeOffDuty(user: SessionUser | null): Promise<void> {
  if (!user?.capabilities?.driver) return;
  const isAtWork = await within(ANSWER_MS, read<DriverRecord>('/driver/me', { retry: false })).then(
    ({ units }) => units.some(({ status }) => status === 'ACTIVE' || status === 'PAUSED'),
    // Without an answer the phone itself knows whether it follows a unit.
    async () => Boolean(await trackedUnit()),
  );
  if (isAtWork) throw new Error('Finaliza el recorrido antes de cerrar sesión.');
}
