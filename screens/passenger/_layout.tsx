export { PassengerLayout as default } from '@/passenger/shell/PassengerLayout';
export { PassengerScreenError as ErrorBoundary } from '@/passenger/shell/PassengerScreenError';
