export { SavedPlacesScreen as default } from '@/passenger/profile/places/SavedPlaces';
