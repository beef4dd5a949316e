export { MapView, Marker, Polyline } from './BrowserMap';
export { PROVIDER_GOOGLE } from './types';
