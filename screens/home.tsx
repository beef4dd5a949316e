export { default } from '@/driver/home/Home';
