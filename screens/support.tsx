export { SupportScreen as default } from '@/driver/account/support/SupportScreen';
