export { TravelPlanner as default } from '@/passenger/ride/TravelPlanner';
export { PassengerScreenError as ErrorBoundary } from '@/passenger/shell/PassengerScreenError';
