/**
 * The map of a machine without a key and without the internet: it offers the calls that the app makes
 * to its provider's browser map, and draws the town.
 */
import { Map } from './Map';
import { OverlayView } from './OverlayView';
import { LatLng } from './places';
import { Polyline } from './Polyline';

declare global {
  var __keltoDriverGoogleReady: (() => void) | undefined;
}

const event = {
  trigger: (map: Map, name: string) => (name === 'resize' ? map.resize() : map.emit(name)),
  removeListener: (listener: { remove: () => void }) => listener.remove(),
  clearInstanceListeners: (object: Map | OverlayView) => object.clearListeners(),
};

Object.assign(globalThis, { google: { maps: { event, LatLng, Map, OverlayView, Polyline } } });
globalThis.__keltoDriverGoogleReady?.();
