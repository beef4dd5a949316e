export { RouteDetail as default } from '@/passenger/trayectos/detail/RouteDetail';
