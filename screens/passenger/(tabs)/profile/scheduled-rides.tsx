export { default } from '@/passenger/scheduled/ScheduledRides';
