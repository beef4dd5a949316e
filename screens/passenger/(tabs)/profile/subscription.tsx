export { AccessWalletPage as default } from '@/passenger/wallet/energy/AccessWalletPage';
