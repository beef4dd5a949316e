export { Tracking as default } from '@/passenger/trayectos/tracking/Tracking';
