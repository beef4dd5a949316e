export { TripsScreen as default } from '@/passenger/profile/trips/Trips';
