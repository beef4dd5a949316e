import { setBiometricLoginEnabled, setFingerAccount } from '@/core/session/biometrics';
import { setPreferredMode } from '@/core/session/preferredMode';
import { PENDING_REGISTRATION_KEY } from '@/core/storage/keys';
import { setStoredItem } from '@/core/storage/secureItems';
import {
  keepPendingRegistration,
  type PendingRegistration,
} from '@/passenger/shell/auth/pendingRegistration';
import { completeOnboarding } from '@/passenger/shell/onboardingFlag';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { Index } from './Entry';

serviceInTests();
afterEach(() => jest.restoreAllMocks());

const MINUTE = 60_000;
const REGISTER = '/passenger/register';
const newcomer: PendingRegistration = {
  name: 'Ana Pérez',
  email: 'ana@example.com',
  phone: '0414-5557788',
  city: 'Maturín',
  referralCode: '',
};

const open = (as?: string) =>
  openScreen('index', Index, {
    as,
    neighbours: ['mode', 'login', 'passenger/index', 'passenger/login', 'passenger/register'],
  });

/** Opens the app again after a while, by the phone's own clock. */
async function openAfter(minutes: number) {
  const now = Date.now;
  jest.spyOn(Date, 'now').mockImplementation(() => now() + minutes * MINUTE);
  return open();
}

test.each([
  ['passenger', '/passenger/login'],
  ['driver', '/login'],
] as const)(
  'in the mode %s, an open registration comes before %s, for half an hour',
  async (mode, signIn) => {
    await setPreferredMode(mode);
    await keepPendingRegistration(newcomer);
    await (await open()).leadsTo(REGISTER);
    await (await openAfter(31)).leadsTo(signIn);
  },
);

test.each([
  ['has no time', undefined],
  ['seems to be from next year', Date.now() + 365 * 24 * 60 * MINUTE],
])('a registration that %s doesn’t open at every start', async (_, createdAt) => {
  await setPreferredMode('passenger');
  await setStoredItem(PENDING_REGISTRATION_KEY, JSON.stringify({ ...newcomer, createdAt }));
  await (await open()).leadsTo(REGISTER);
  await (await openAfter(31)).leadsTo('/passenger/login');
});

test('a registration doesn’t open once somebody has signed in, even if they sign out or lock the app', async () => {
  await setPreferredMode('passenger');
  await completeOnboarding();
  await keepPendingRegistration(newcomer);
  const signedIn = await open('pasajera@example.com');
  await signedIn.leadsTo('/passenger');
  await signedIn.signOut();
  await (await open()).leadsTo('/passenger/login');

  await keepPendingRegistration(newcomer);
  await (await open('pasajera@example.com')).leadsTo('/passenger');
  await setFingerAccount('cuenta-pasajera');
  await setBiometricLoginEnabled(true);
  await (await open()).leadsTo('/passenger/login');
});
