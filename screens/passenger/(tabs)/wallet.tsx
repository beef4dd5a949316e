export { WalletScreen as default } from '@/passenger/wallet/WalletScreen';
