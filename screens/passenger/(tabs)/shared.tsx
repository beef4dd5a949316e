export { SharedRideHistory as default } from '@/passenger/activity/ride/SharedRideHistory';
export { PassengerScreenError as ErrorBoundary } from '@/passenger/shell/PassengerScreenError';
