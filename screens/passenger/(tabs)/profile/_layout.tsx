export { ProfileStackLayout as default } from '@/passenger/profile/ProfileStackLayout';
