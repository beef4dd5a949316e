import { ONBOARDING_COMPLETE_KEY } from '@/core/storage/keys';
import { storage } from '@/core/storage/secureItems';

/** Whether the guide was finished on this device. */
export const onboardingComplete = async () =>
  (await storage.getItemAsync(ONBOARDING_COMPLETE_KEY)) === '1';

export const completeOnboarding = () => storage.setItemAsync(ONBOARDING_COMPLETE_KEY, '1');

/** Shows the guide again on the next start. No screen calls this. */
export const resetOnboardingForTesting = () => storage.deleteItemAsync(ONBOARDING_COMPLETE_KEY);
