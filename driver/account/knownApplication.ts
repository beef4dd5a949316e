import { read } from '@/core/api/read';
import type { SessionActions } from '@/core/session/session';
import type { DriverApplication } from '@/domain/drivers';
import type { SessionUser } from '@/domain/session';

export const APPLICATION = '/driver/application';

/** The service's answer about the application. An old or broken one may lack any field. */
export type KnownApplication = Partial<DriverApplication>;

export const isApproved = ({ approved, driverProfile, status }: KnownApplication) =>
  approved === true || driverProfile?.approved === true || status === 'APPROVED';

/** Whether Kelto still has to decide about the application. */
export const isWaiting = ({ status }: KnownApplication) =>
  status === 'SUBMITTED' || status === 'UNDER_REVIEW';

/**
 * Reads the account again after an approval, since the home, its overlays and its notifications
 * check there whether it may drive. Never rejects, so that the home can open even if the service
 * doesn't answer.
 */
export async function refreshAccount(
  userId: string | undefined,
  updateUser: SessionActions['updateUser'],
): Promise<void> {
  try {
    const account = await read<SessionUser>('/auth/me');
    if (userId && account.id === userId) await updateUser(account);
  } catch {
    // The home asks the service too, and shows the error itself.
  }
}
