export { QuickRequestScreen as default } from '@/passenger/ride/QuickRequestScreen';
export { PassengerScreenError as ErrorBoundary } from '@/passenger/shell/PassengerScreenError';
