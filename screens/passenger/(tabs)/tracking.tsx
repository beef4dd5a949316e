export { Tracking as default } from '@/passenger/routes/tracking/Tracking';
