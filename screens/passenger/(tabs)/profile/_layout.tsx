export { ProfileStackLayout as default } from '@/passenger/shell/PassengerStack';
