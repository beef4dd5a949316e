import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { completeOnboarding } from './onboardingFlag';
import { Index } from './PassengerEntry';

serviceInTests();

const open = () =>
  openScreen('passenger/index', Index, {
    neighbours: ['passenger/onboarding', 'passenger/login', 'passenger/(tabs)/index', 'mode'],
  });

test('the guide comes first, and only once', async () => {
  const first = await open();
  await first.leadsTo('/passenger/onboarding');
  await completeOnboarding();
  const second = await open();
  await second.leadsTo('/passenger/login');
});
