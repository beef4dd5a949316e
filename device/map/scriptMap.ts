import { type Camera, cameraBetween, cameraFor } from './camera';
import type { Coordinate, MapCommands, MapProps, Region } from './types';

export type Listeners = Pick<
  MapProps,
  'onMapReady' | 'onRegionChangeComplete' | 'onPanDrag' | 'onPress'
>;

export type ScriptMap = ReturnType<typeof createScriptMap>;

const toLatLng = ({ latitude: lat, longitude: lng }: Coordinate) => ({ lat, lng });

/** One map of the provider's browser library, with the commands of a phone's map. */
export function createScriptMap(
  element: HTMLElement,
  region: Region,
  options: google.maps.MapOptions,
  listeners: () => Listeners,
) {
  const size = () => ({ width: element.clientWidth, height: element.clientHeight });
  const start = cameraFor(region, size());
  const map = new google.maps.Map(element, {
    ...options,
    center: toLatLng(start.center),
    zoom: start.zoom,
    isFractionalZoomEnabled: true,
    disableDefaultUI: true,
    clickableIcons: false,
    keyboardShortcuts: false,
  });

  // The map says that it moved, and not who moved it.
  let isMovedByApp = true;
  let frame = 0;
  const byHand = () => {
    isMovedByApp = false;
    cancelAnimationFrame(frame);
  };
  const moveTo = ({ center, zoom }: Partial<Camera>) => {
    isMovedByApp = true;
    map.moveCamera({ ...(center && { center: toLatLng(center) }), ...(zoom && { zoom }) });
  };

  const projection = new google.maps.OverlayView();
  projection.onAdd = () => {};
  projection.draw = () => {};
  projection.onRemove = () => {};
  projection.setMap(map);

  map.addListener(
    'tilesloaded',
    once(() => listeners().onMapReady?.()),
  );
  map.addListener('dragstart', byHand);
  map.addListener('drag', () => listeners().onPanDrag?.());
  map.addListener('click', () => listeners().onPress?.());
  map.addListener('idle', () => {
    const shown = shownRegion(map);
    if (shown) listeners().onRegionChangeComplete?.(shown, { isGesture: !isMovedByApp });
  });
  const touches = new AbortController();
  for (const name of ['wheel', 'dblclick'] as const) {
    element.addEventListener(name, byHand, { passive: true, signal: touches.signal });
  }
  element.addEventListener('touchstart', ({ touches: fingers }) => fingers.length > 1 && byHand(), {
    passive: true,
    signal: touches.signal,
  });

  const commands: MapCommands = {
    setCenter(center) {
      cancelAnimationFrame(frame);
      moveTo({ center });
    },
    animateToRegion(target, durationMs) {
      cancelAnimationFrame(frame);
      const to = cameraFor(target, size());
      const middle = map.getCenter();
      if (!middle || !(durationMs > 0)) return moveTo(to);
      const from: Camera = {
        center: { latitude: middle.lat(), longitude: middle.lng() },
        zoom: map.getZoom() ?? to.zoom,
      };
      const begin = performance.now();
      const step = (now: number) => {
        const share = Math.min(1, Math.max(0, (now - begin) / durationMs));
        moveTo(cameraBetween(from, to, share * (2 - share)));
        if (share < 1) frame = requestAnimationFrame(step);
      };
      frame = requestAnimationFrame(step);
    },
    async pointFor(coordinate) {
      const pixel = projection
        .getProjection()
        ?.fromLatLngToContainerPixel(new google.maps.LatLng(toLatLng(coordinate)));
      if (!pixel) throw new Error('No map');
      return { x: pixel.x, y: pixel.y };
    },
  };

  return {
    map,
    commands,
    resized: () => google.maps.event.trigger(map, 'resize'),
    close() {
      cancelAnimationFrame(frame);
      touches.abort();
      projection.setMap(null);
      google.maps.event.clearInstanceListeners(map);
    },
  };
}

function shownRegion(map: google.maps.Map): Region | null {
  const bounds = map.getBounds();
  if (!bounds) return null;
  const [southWest, northEast] = [bounds.getSouthWest(), bounds.getNorthEast()];
  return {
    latitude: (southWest.lat() + northEast.lat()) / 2,
    longitude: (southWest.lng() + northEast.lng()) / 2,
    latitudeDelta: northEast.lat() - southWest.lat(),
    longitudeDelta: northEast.lng() - southWest.lng(),
  };
}

function once(act: () => void) {
  let isDone = false;
  return () => {
    if (!isDone) act();
    isDone = true;
  };
}
