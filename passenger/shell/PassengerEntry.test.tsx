import type { Service } from '@/backend/service';
import { resetPhone } from '@/device/simulated/phone';
import { startLocalService } from '@/testing/localService';
import { openScreen } from '@/testing/openScreen';

import { KeltoThemeProvider } from './KeltoThemeProvider';
import { completeOnboarding } from './onboardingFlag';
import { Index } from './PassengerEntry';

let service: Service;
beforeAll(async () => {
  service = await startLocalService();
});
afterAll(() => service.stop());
beforeEach(resetPhone);

const open = () =>
  openScreen('passenger/index', Index, {
    neighbours: ['passenger/onboarding', 'passenger/login', 'passenger/(tabs)/index', 'mode'],
    Frame: KeltoThemeProvider,
  });

test('the guide comes first, and only once', async () => {
  const first = await open();
  await first.leadsTo('/passenger/onboarding');
  await completeOnboarding();
  const second = await open();
  await second.leadsTo('/passenger/login');
});
