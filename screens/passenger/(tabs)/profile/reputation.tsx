export { ReputationScreen as default } from '@/passenger/profile/reputation/Reputation';
