import { ONBOARDING_COMPLETE_KEY } from '@/core/storage/keys';
import { storage } from '@/core/storage/secureItems';

/** Whether the guide was finished on this device. */
export const onboardingComplete = async () =>
  (await storage.getItemAsync(ONBOARDING_COMPLETE_KEY)) === '1';

export const completeOnboarding = () => storage.setItemAsync(ONBOARDING_COMPLETE_KEY, '1');

/** The guide shows again on the next entry. No screen calls it. */
export const resetOnboardingForTesting = () => storage.deleteItemAsync(ONBOARDING_COMPLETE_KEY);
