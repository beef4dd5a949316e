/**
 * The browser map that is used without a map provider. It needs neither a key nor the internet. It
 * has the part of the provider's interface that the app uses, and draws the town itself.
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
