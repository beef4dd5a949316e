/** The planner and the pages of single routes, inside the tab "Viajar". */
export { PassengerStack as RoutesStackLayout } from '../PassengerStack';
