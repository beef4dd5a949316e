import { pointOf } from '@/domain/coordinates';

import { type Camera, cameraAt, cameraBetween, cameraFor, regionOf } from './camera';
import type { MapCommands, MapProps, Region } from './types';

export type LatestProps = Pick<
  MapProps,
  | 'mapPadding'
  | 'onRegionChangeComplete'
  | 'onPanDrag'
  | 'onPress'
  | 'turnable'
  | 'isDark'
  | 'onTurnable'
>;

export type ScriptMap = ReturnType<typeof createScriptMap>;

/** Only a vector map can turn. Where there is none, north stays up. */
function createTurnable(element: HTMLElement, options: google.maps.MapOptions) {
  try {
    return new google.maps.Map(element, { ...options, renderingType: 'VECTOR' });
  } catch {
    return new google.maps.Map(element, options);
  }
}

/** One map of the provider's browser library, with the commands of a phone's map. */
export function createScriptMap(
  element: HTMLElement,
  region: Region,
  options: google.maps.MapOptions,
  latest: () => LatestProps,
) {
  const frameOf = () => ({
    width: element.clientWidth,
    height: element.clientHeight,
    padding: latest().mapPadding,
  });
  const hasSize = () => element.clientWidth > 0 && element.clientHeight > 0;
  /** What the map shows once it has a size. A hidden map has none, so no region fits into it. */
  let due = hasSize() ? null : region;
  const start = cameraFor(region, frameOf());
  const wanted: google.maps.MapOptions = {
    ...options,
    center: pointOf(start.center),
    zoom: start.zoom,
    isFractionalZoomEnabled: true,
    disableDefaultUI: true,
    clickableIcons: false,
    keyboardShortcuts: false,
    // Otherwise, the provider's own grey would flash in dark mode wherever the map isn't drawn yet.
    backgroundColor: 'transparent',
  };
  const { turnable, isDark } = latest();
  const map = turnable
    ? createTurnable(element, { ...wanted, colorScheme: isDark ? 'DARK' : 'LIGHT' })
    : new google.maps.Map(element, wanted);
  const tellTurnable = () => latest().onTurnable?.(map.getRenderingType?.() === 'VECTOR');
  tellTurnable();
  map.addListener('renderingtype_changed', tellTurnable);

  // The map reports that it moved, but not who moved it.
  let isMovedByApp = true;
  let frame = 0;
  const byHand = () => {
    isMovedByApp = false;
    cancelAnimationFrame(frame);
  };
  const moveTo = ({ center, zoom }: Camera) => {
    isMovedByApp = true;
    map.moveCamera({ center: pointOf(center), zoom });
  };
  const camera = (): Camera => {
    const { lat = start.center.latitude, lng = start.center.longitude } =
      map.getCenter()?.toJSON() ?? {};
    return { center: { latitude: lat, longitude: lng }, zoom: map.getZoom() ?? start.zoom };
  };

  const markers = document.createElement('div');
  markers.style.display = 'contents';
  const projection = new google.maps.OverlayView();
  projection.onAdd = () => void projection.getPanes()?.overlayMouseTarget.append(markers);
  projection.draw = () => {};
  projection.onRemove = () => markers.remove();
  projection.setMap(map);

  map.addListener('dragstart', byHand);
  map.addListener('drag', () => latest().onPanDrag?.());
  map.addListener('click', () => latest().onPress?.());
  map.addListener('idle', () => {
    const shown = regionOf(camera(), frameOf());
    latest().onRegionChangeComplete?.(shown, { isGesture: !isMovedByApp });
    isMovedByApp = true;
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
      if (due) due = { ...due, ...center };
      moveTo(cameraAt(center, camera().zoom, frameOf()));
    },
    animateToRegion(target, durationMs) {
      cancelAnimationFrame(frame);
      due = hasSize() ? null : target;
      if (due) return;
      const to = cameraFor(target, frameOf());
      if (!(durationMs > 0)) return moveTo(to);
      const from = camera();
      const begin = performance.now();
      const step = (now: number) => {
        const share = Math.min(1, Math.max(0, (now - begin) / durationMs));
        moveTo(cameraBetween(from, to, share * (2 - share)));
        if (share < 1) frame = requestAnimationFrame(step);
      };
      frame = requestAnimationFrame(step);
    },
    async camera() {
      const { center: target, zoom } = camera();
      return { target, zoom, bearing: map.getHeading() ?? 0, tilt: 0 };
    },
    moveCamera({ target, zoom, bearing: heading }) {
      cancelAnimationFrame(frame);
      due = null;
      isMovedByApp = true;
      map.moveCamera({ center: pointOf(target), zoom, heading });
    },
    async pointFor(coordinate) {
      const pixel = projection
        .getProjection()
        ?.fromLatLngToContainerPixel(new google.maps.LatLng(pointOf(coordinate)));
      if (!pixel) throw new Error('No map');
      return { x: pixel.x, y: pixel.y };
    },
  };

  return {
    map,
    /**
     * One element for all markers, since React adds a hundred listeners to each element that it
     * draws into.
     */
    markers,
    commands,
    drawn: new Promise<void>((resolve) => {
      map.addListener('tilesloaded', () => resolve());
    }),
    resized() {
      google.maps.event.trigger(map, 'resize');
      if (due) commands.animateToRegion(due, 0);
    },
    close() {
      cancelAnimationFrame(frame);
      touches.abort();
      projection.setMap(null);
      google.maps.event.clearInstanceListeners(map);
    },
  };
}
