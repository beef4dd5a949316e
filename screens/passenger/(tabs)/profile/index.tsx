export { Profile as default } from '@/passenger/profile/hub/Profile';
