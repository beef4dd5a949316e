/*
 * Checks the first screen for combinations of stored mode and account. Without a mode, the account
 * doesn't matter; without an account, the mode alone picks the sign-in form.
 */
import type { PreferredMode } from '@/core/session/preferredMode';
import type { SessionUser } from '@/domain/session';

import { resolvePreferredEntry } from './preferredEntry';

/**
 * This account can't enter the passenger mode, so that stored choice leads back to the question.
 */
const oldDriver = { role: 'DRIVER', status: 'ACTIVE' };

test.each<[PreferredMode | null, Partial<SessionUser> | null, string]>([
  [null, { role: 'CLIENT' }, '/mode'],
  ['driver', null, '/login'],
  ['passenger', null, '/passenger/login'],
  ['passenger', { role: 'CLIENT' }, '/passenger'],
  ['passenger', oldDriver as SessionUser, '/mode'],
  ['driver', oldDriver as SessionUser, '/home'],
  ['driver', { role: 'CLIENT' }, '/application'],
  ['driver', { role: 'CLIENT', driverApplication: { approved: true } }, '/home'],
])('mode %s with %j opens %s', (mode, user, path) => {
  expect(resolvePreferredEntry(mode, user as SessionUser | null)).toBe(path);
});
