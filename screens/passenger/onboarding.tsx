export { Onboarding as default } from '@/passenger/shell/onboarding/Onboarding';
