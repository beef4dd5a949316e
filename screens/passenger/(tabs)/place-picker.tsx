export { PlacePicker as default } from '@/passenger/trayectos/places/PlacePicker';
