export { HomeScreen as default } from '@/passenger/home/HomeScreen';
export { PassengerScreenError as ErrorBoundary } from '@/passenger/shell/PassengerScreenError';
