export { HomeScreen as default } from '@/passenger/home/HomeScreen';
