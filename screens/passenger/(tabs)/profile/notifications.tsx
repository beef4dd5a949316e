export { Notifications as default } from '@/passenger/profile/notifications/Notifications';
