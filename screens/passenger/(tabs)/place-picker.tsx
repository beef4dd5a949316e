export { PlacePicker as default } from '@/passenger/routes/places/PlacePicker';
