export { ReferralsScreen as default } from '@/passenger/profile/referrals/Referrals';
