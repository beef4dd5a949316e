export { ApplicationStatus as default } from '@/driver/account/application/ApplicationStatus';
