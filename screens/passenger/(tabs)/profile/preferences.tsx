export { PreferencesPage as default } from '@/passenger/profile/preferences/Preferences';
