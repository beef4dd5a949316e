import type { SessionUser } from '@/domain/session';

import {
  driverHomeAllowed,
  hasDriverProfile,
  isDriverCapable,
  isLegacyDriverOnly,
  isPassengerCapable,
} from './accountRules';

const rules = {
  isDriverCapable,
  driverHomeAllowed,
  isPassengerCapable,
  hasDriverProfile,
  isLegacyDriverOnly,
};

test.each<[string, Partial<SessionUser> | null, (keyof typeof rules)[]]>([
  ['a guest', null, []],
  ['a passenger', { role: 'CLIENT', status: 'ACTIVE' }, ['isPassengerCapable']],
  [
    'a passenger whose application was just approved',
    { role: 'CLIENT', driverApplication: { approved: true } },
    ['driverHomeAllowed', 'isPassengerCapable'],
  ],
  [
    'a passenger who drives',
    { role: 'CLIENT', status: 'BLOCKED', capabilities: { driver: true } },
    ['isDriverCapable', 'driverHomeAllowed', 'isPassengerCapable', 'hasDriverProfile'],
  ],
  [
    'an old driver account',
    { role: 'DRIVER', status: 'ACTIVE' },
    ['isDriverCapable', 'driverHomeAllowed', 'hasDriverProfile', 'isLegacyDriverOnly'],
  ],
  [
    'an old driver account that awaits approval',
    { role: 'DRIVER', status: 'PENDING' },
    ['hasDriverProfile', 'isLegacyDriverOnly'],
  ],
  [
    'a driver account with a passenger side',
    { role: 'DRIVER', status: 'PENDING', capabilities: { passenger: true } },
    ['isPassengerCapable', 'hasDriverProfile'],
  ],
])('the rights of %s', (_name, user, expected) => {
  const holding = Object.entries(rules)
    .filter(([, rule]) => rule(user as SessionUser | null))
    .map(([name]) => name);
  expect(holding).toEqual(expected);
});
