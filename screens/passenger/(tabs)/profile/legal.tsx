export { LegalPage as default } from '@/passenger/profile/legal/LegalPage';
