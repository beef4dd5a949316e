export { LegacyPassengerQr as default } from '@/passenger/profile/preferences/LegacyPassengerQr';
