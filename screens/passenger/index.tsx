export { Index as default } from '@/passenger/shell/PassengerEntry';
