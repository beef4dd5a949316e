export { EditProfile as default } from '@/passenger/profile/edit/EditProfile';
