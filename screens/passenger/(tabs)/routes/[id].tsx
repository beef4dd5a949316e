export { RouteDetail as default } from '@/passenger/routes/detail/RouteDetail';
