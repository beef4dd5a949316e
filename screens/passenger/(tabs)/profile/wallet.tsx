export { WalletScreen as default } from '@/passenger/wallet/WalletScreen';
export { PassengerScreenError as ErrorBoundary } from '@/passenger/shell/PassengerScreenError';
