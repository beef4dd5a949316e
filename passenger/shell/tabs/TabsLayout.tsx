export { PassengerTabs as TabsLayout } from './PassengerTabs';
