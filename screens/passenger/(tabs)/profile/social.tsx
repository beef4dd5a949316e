export { KeltoSocialPage as default } from '@/passenger/profile/social/SocialPage';
