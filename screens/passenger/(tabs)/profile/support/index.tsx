export { SupportCenter as default } from '@/passenger/profile/support/SupportCenter';
