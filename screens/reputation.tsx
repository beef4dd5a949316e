export { ReputationScreen as default } from '@/driver/account/reputation/ReputationScreen';
