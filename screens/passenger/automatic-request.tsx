export { AutomaticRequest as default } from '@/passenger/ride/automatic/AutomaticRequest';
export { PassengerScreenError as ErrorBoundary } from '@/passenger/shell/PassengerScreenError';
