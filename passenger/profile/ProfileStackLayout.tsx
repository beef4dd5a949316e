/** The pages of the passenger's account, inside the tab "Perfil". */
export { PassengerStack as ProfileStackLayout } from '@/passenger/shell/PassengerStack';
