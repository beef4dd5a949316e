/*
 * Opens the real application form without an account, in a frame that runs the signed-out guard,
 * and checks where the app ends up.
 */
import type { ReactNode } from 'react';

import { RegisterDriverApplication } from '@/driver/account/register/RegisterDriverApplication';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { DRIVER_SCREENS, useSignedOutGuard } from './signedOutGuard';

serviceInTests();

function Guarded({ children }: { children: ReactNode }) {
  useSignedOutGuard(DRIVER_SCREENS);
  return children;
}

test('a signed-out user goes from the application form to the entry, and stays there', async () => {
  const { leadsTo, path } = await openScreen('register', RegisterDriverApplication, {
    neighbours: ['index', 'login'],
    Frame: Guarded,
  });
  await leadsTo('/');
  // The first check passes as soon as the path matches, so a later redirect shows only after a
  // wait.
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(path()).toBe('/');
});
