export { SecurityPage as default } from '@/passenger/profile/security/Security';
