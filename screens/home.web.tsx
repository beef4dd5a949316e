export { default } from '@/web/home/DriverWebHome';
