export { PassengerScreenError as ErrorBoundary } from '@/passenger/shell/PassengerScreenError';
export { RoutesStackLayout as default } from '@/passenger/shell/PassengerStack';
