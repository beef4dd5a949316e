export { default } from '@/passenger/maps/TownMapScreen';
