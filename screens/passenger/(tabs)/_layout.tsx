export { PassengerScreenError as ErrorBoundary } from '@/passenger/shell/PassengerScreenError';
export { TabsLayout as default } from '@/passenger/shell/tabs/TabsLayout';
